/**
 * Closes every live connection of a person, on every API process, so that the next one is judged anew.
 * There is no live channel yet, hence nothing to close.
 */
export function dropUser(_personId: string): Promise<void> {
  return Promise.resolve();
}
