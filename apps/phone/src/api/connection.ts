/** Whether the network seems to swallow requests: one has waited for some seconds, and no answer came meanwhile. */
import { createListeners } from "../lib/listeners";

const SILENCE_MS = 5_000;

let waitingRequests = 0;
let timer: ReturnType<typeof setTimeout> | undefined;
let silent = false;
const listeners = createListeners();

export const subscribe = listeners.add;
export const isSilent = (): boolean => silent;

function setSilent(isNow: boolean): void {
  if (silent === isNow) return;
  silent = isNow;
  listeners.emit();
}

function listenAgain(): void {
  clearTimeout(timer);
  timer = waitingRequests > 0 ? setTimeout(() => setSilent(true), SILENCE_MS) : undefined;
}

/** Counts a request as waiting until it has ended. */
export async function watchForSilence<Answer>(request: Promise<Answer>): Promise<Answer> {
  waitingRequests += 1;
  if (waitingRequests === 1) listenAgain();
  try {
    const answer = await request;
    setSilent(false);
    return answer;
  } finally {
    waitingRequests -= 1;
    // The screen shows the last failure itself.
    if (waitingRequests === 0) setSilent(false);
    if (!silent) listenAgain();
  }
}
