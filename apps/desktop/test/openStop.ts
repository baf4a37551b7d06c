import type { Look } from "@quorvex/test-kit/tour";
import { generatePath } from "react-router";
import { MODULE_OF_PAGE } from "../src/app/routes.ts";
import type { Desktop } from "./desktop.ts";
import type { Prepared, Stop } from "./stop.ts";
import type { ClientWindow } from "./window.ts";

const preparations = new Map<Stop["prepare"], Promise<Prepared | void> | undefined>();

/** Prepares a stop's data and opens its page. The caller runs its `act`. */
export async function openStop(
  desktop: Desktop,
  stop: Stop,
  look: Look,
  open: Desktop["visit"] = (path, options) => desktop.open(path, options),
): Promise<{ app: ClientWindow; path: string }> {
  const { name: _name, route, query = "", prepare, act: _act, ...options } = stop;
  if (!preparations.has(prepare)) preparations.set(prepare, prepare?.(desktop));
  const { params, as = stop.as ?? "owner" } = (await preparations.get(prepare)) ?? {};
  // A pop-up that comes in behind a dialog would be measured with it. Until a new password is chosen, there is none.
  const person = typeof as === "string" ? as !== "visitor" && (await desktop.session(as)) : as;
  if (person && !person.user["mustChangePassword"])
    await person.api.call("PUT", "/notifications/preferences", { desktop: false });
  const moduleKey = MODULE_OF_PAGE[route];
  if (moduleKey && typeof as === "string" && as !== "visitor") {
    await desktop.switchOn([moduleKey], as);
  }
  const path = generatePath<string>(route, { ...(await desktop.demo()), ...params });
  return { app: await open(path + query, { ...options, ...look, as }), path };
}
