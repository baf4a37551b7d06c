/** Where the person was going when the sign-in or the lock stopped them. */
let destination: string | null = null;

export function rememberDestination(href: string): void {
  destination = href;
}

export const peekDestination = (): string | null => destination;

export function takeDestination(): string | null {
  const taken = destination;
  destination = null;
  return taken;
}
