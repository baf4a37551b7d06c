/** A group of routes: a router, with all the modules that its handlers need. */
import type { RequestHandler } from "express";
import { settings } from "../settings.ts";

export type LoadGroup = () => Promise<RequestHandler>;

/** The group that a module exports as `name`. */
export function group<Name extends string>(
  load: () => Promise<Record<Name, RequestHandler>>,
  name: Name,
): LoadGroup {
  return async () => (await load())[name];
}

/** With the stack: the message alone often doesn't name the module. */
async function loadLogged(load: LoadGroup): Promise<RequestHandler> {
  try {
    return await load();
  } catch (error) {
    console.error("[routes] not loaded:", error);
    throw error;
  }
}

/** Requests wait until the group is loaded. If that fails, each of them gets the error. */
function onDemand(load: LoadGroup): RequestHandler {
  let loaded: Promise<RequestHandler> | undefined;
  return async (req, res, next) => {
    loaded ??= loadLogged(load);
    const routes = await loaded;
    routes(req, res, next);
  };
}

/**
 * What to mount for the group. Tests start many processes and ask each for a few routes, so there a group is loaded when
 * it is first asked for. In production no request may wait for that, and a fault in a module stops the start.
 */
export async function routesOf(load: LoadGroup): Promise<RequestHandler> {
  return settings().ROUTES_ON_DEMAND === "1" ? onDemand(load) : loadLogged(load);
}
