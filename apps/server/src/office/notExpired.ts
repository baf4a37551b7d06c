/** The filter for records whose `expiresAt` is not set or still lies ahead. */
export function notExpired(now: Date) {
  return { $or: [{ expiresAt: null }, { expiresAt: { $gt: now } }] };
}
