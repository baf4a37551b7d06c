/** Whether this process is about to end: then nothing new may go to HMRC, for its answer might find nobody. */

let stopping = false;

/** Nothing more is sent, until it is taken back. */
export function stopSending(stop = true): void {
  stopping = stop;
}

export function isStopping(): boolean {
  return stopping;
}
