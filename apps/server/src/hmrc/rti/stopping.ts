/** The shutdown flag. While it is set nothing new is sent to HMRC, because the response could be lost. */

let stopping = false;

/** Pass false to resume sending. */
export function stopSending(stop = true): void {
  stopping = stop;
}

export function isStopping(): boolean {
  return stopping;
}
