/** Whether this process is about to end: then nothing new may go to HMRC, for its answer might find nobody. */

let stopping = false;

export function stopSending(isStopping = true): void {
  stopping = isStopping;
}

export function isStopping(): boolean {
  return stopping;
}
