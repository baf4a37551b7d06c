/** iOS drops a modal that opens while another one is closing, so a sheet waits for the others to go. */

const closing = new Set<Promise<void>>();

/** In case the platform never reports that a sheet has gone. */
const CLOSE_TIMEOUT_MS = 1_000;

/** Holds other sheets back until the returned function is called. `onGone` runs exactly once. */
export function startClosing(onGone: () => void): () => void {
  let finish!: () => void;
  const gone = new Promise<void>((resolve) => {
    finish = resolve;
  });
  const timer = setTimeout(finish, CLOSE_TIMEOUT_MS);
  closing.add(gone);
  void gone.finally(() => {
    clearTimeout(timer);
    closing.delete(gone);
    onGone();
  });
  return finish;
}

export async function untilNoSheetIsClosing(): Promise<void> {
  // A sheet that closes in the same render may register after the one that opens.
  await Promise.resolve();
  await Promise.all(closing);
}
