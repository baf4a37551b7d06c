/** Sends an event to everybody in some rooms of the desktop's live channel, from any process. */

/** True when the event was handed on. There is no live channel yet, so none is. */
export async function toRooms(
  _rooms: readonly string[],
  _event: string,
  _payload: Readonly<Record<string, unknown>>,
): Promise<boolean> {
  return false;
}
