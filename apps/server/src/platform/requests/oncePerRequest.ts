import type { Request } from "express";

/** Remembers what `read` finds out about a request, for middleware that asks for it again. */
export function oncePerRequest<Found>(
  read: (req: Request) => Promise<Found>,
): (req: Request) => Promise<Found> {
  const known = new WeakMap<Request, Promise<Found>>();
  return (req) => {
    const found = known.get(req) ?? read(req);
    known.set(req, found);
    return found;
  };
}
