/** Every service operation is called against the real API, and must arrive at the route that it means. */
import { subscribe, unsubscribe } from "node:diagnostics_channel";
import { MAIN_API } from "@quorvex/contracts/api/mainApi";
import type { Route } from "@quorvex/contracts/api/route";
import { type LiveApi, startLiveApi } from "@quorvex/server/test/live";
import { startTestStore, type TestStore } from "@quorvex/server/test/objectStore";
import { makeEmployee } from "@quorvex/server/test/payRuns";
import { signedIn } from "@quorvex/server/test/people";
import { afterAll, beforeAll, expect, test, vi } from "vitest";
import { installPageGlobals, storeSignIn } from "../../../../test/pageGlobals.ts";
import { toFailure } from "../failure.ts";

type Operation = (...args: unknown[]) => Promise<unknown>;
type Ids = Record<"companyId" | "employeeId", string>;

const UNKNOWN_ID = "0123456789abcdef01234567";
const MARKER = "marker";
const RESPONSE_FINISHED = "http.server.response.finish";

const modules = import.meta.glob<Record<string, Record<string, Operation>>>(
  ["./*.ts", "!./*.test.ts"],
  { eager: true },
);
const OPERATIONS = Object.values(modules)
  .flatMap((module) => Object.entries(module))
  .filter(([name]) => name.endsWith("API"))
  .flatMap(([service, operations]) =>
    Object.entries(operations).map(([name, operation]) => ({
      name: `${service}.${name}`,
      operation,
    })),
  )
  // It goes to the object store, not to the API; hooks.browser.test.ts covers it.
  .filter(({ name }) => name !== "filesAPI.uploadToR2");

const ROUTES: Route[] = Object.values(MAIN_API).flatMap((api) => Object.values<Route>(api));

/** What an operation can't do without, after its ids. */
const INPUTS: Record<string, unknown[]> = {
  "timesheetImportsAPI.upload": [
    { file: new File(["Name,Hours"], "hours.csv"), payDate: "2026-10-30", freq: "M1" },
  ],
  "authAPI.login": [{ email: "nobody@example.com", password: "wrong" }],
};

let api: LiveApi;
let objects: TestStore;
/** The path pattern of the Express route that took the last request, relative to its router. */
let servedBy: string | undefined;

function onResponse(message: unknown): void {
  servedBy = (message as { request: { route?: { path: string } } }).request.route?.path;
}

beforeAll(async () => {
  objects = await startTestStore();
  api = await startLiveApi({ ...objects.settings, GENERAL_RATE_MAX: "9999", API_RATE_MAX: "9999" });
  installPageGlobals(api.url);
  subscribe(RESPONSE_FINISHED, onResponse);
});

afterAll(async () => {
  unsubscribe(RESPONSE_FINISHED, onResponse);
  await api.stop();
  await objects.stop();
});

/** Finds the operation's declared route with a request that is never sent. */
async function routeOf(operation: Operation): Promise<Route | undefined> {
  const fetch = vi.spyOn(globalThis, "fetch").mockResolvedValue(Response.json({ data: [] }));
  await operation(MARKER, MARKER, MARKER);
  const [url, init] = fetch.mock.calls[0] ?? [];
  fetch.mockRestore();
  const { pathname } = new URL(url as string);
  return ROUTES.find(
    ({ method, path }) => method === init?.method && path.replaceAll(/:\w+/gu, MARKER) === pathname,
  );
}

function idsFor({ path }: Route, ids: Ids): string[] {
  const known: Partial<Record<string, string>> = { ...ids, kind: "file" };
  if (path.startsWith("/employees/")) known["id"] = ids.employeeId;
  return (path.match(/(?<=:)\w+/gu) ?? []).map((name) => known[name] ?? UNKNOWN_ID);
}

test.each(OPERATIONS)("$name", async ({ name, operation }) => {
  const route = await routeOf(operation);
  if (!route) throw new Error("the request matches no declared route");
  const owner = await signedIn("agent");
  const employee = await makeEmployee(owner.company);
  storeSignIn(owner);
  servedBy = undefined;

  const ids = idsFor(route, { companyId: owner.company.id, employeeId: employee.id });
  const failure = await operation(...ids, ...(INPUTS[name] ?? [])).then(() => null, toFailure);

  // Without real input most handlers refuse, but it is the handler's own refusal.
  expect(failure ?? { statusCode: 200 }).toMatchObject({
    statusCode: expect.toBeOneOf([200, 400, 404, 409, 422]),
  });
  await expect.poll(() => servedBy, { timeout: 5000 }).toBeDefined();
  expect(`${route.path}/`).toContain(`${servedBy ?? ""}/`.replace("//", "/"));
});
