/*
 * Compares three accounts of the main API: the routes mounted in Express, those declared for
 * clients, and the lists that the sweeps rely on. The app is built once while the module loads,
 * and the tests only read from it. Routes are compared as signatures, a method and a path, so most
 * tests collect the offenders and expect an empty list, which makes a failure name the routes at
 * fault.
 */
import { expect, test } from "vitest";
import { epsApi } from "@quorvex/contracts/api/eps";
import { employeesApi } from "@quorvex/contracts/api/employees";
import { payrollApi } from "@quorvex/contracts/api/payroll";
import { requireClientRev } from "../../core/access/clientRevision.ts";
import { honeypotRoutes } from "../../core/access/honeypotRoutes.ts";
import { ALL_ROUTES, loadTestSettings } from "../../../test/settings.ts";
import { adminTarget } from "../../../test/sweep/adminTarget.ts";
import { mainTarget } from "../../../test/sweep/mainTarget.ts";
import { mobileTarget } from "../../../test/sweep/mobileTarget.ts";
import {
  hiddenRoutes,
  mountedRoutes,
  routesBehind,
  signatureOf,
} from "../../../test/sweep/mountedRoutes.ts";
import { placesOf } from "../../../test/sweep/requests.ts";
import { createMainApi } from "../mainApi.ts";

/** No client calls the routes under these paths. */
const NOT_FOR_CLIENTS = [
  "/health-check",
  "/demo",
  "/internal/public-links",
  "/internal/mobile",
  "/internal/mobile-admin",
  "/internal/company-transfers",
];
/** It only responds that the member's id is missing. */
const WITHOUT_ID = "DELETE /team/member";

// Comes before the app is built below, at module level, so a failure here stops the whole file.
loadTestSettings(ALL_ROUTES);
const { routes, samples, refuses = {}, ignoresForeignIds } = mainTarget;
const declared = routes.map(signatureOf);
const app = await createMainApi();
const mounted = mountedRoutes(app, [honeypotRoutes]);

/** An outdated desktop would store or send wrong figures by these. */
const NEEDS_REVISION = [
  employeesApi.changePayFrequency,
  payrollApi.updatePayroll,
  payrollApi.createRun,
  payrollApi.revalidateRun,
  payrollApi.submitRun,
  epsApi.preview,
  epsApi.create,
  epsApi.revalidate,
  epsApi.submit,
];

test("every mounted route that a client may call is declared in MAIN_API", () => {
  // The space and the slash make whole path segments match: "GET /demo" becomes "GET /demo/",
  // which contains " /demo/", while "GET /demolition/" doesn't.
  const isExempt = (route: string) =>
    route === WITHOUT_ID || NOT_FOR_CLIENTS.some((path) => `${route}/`.includes(` ${path}/`));
  expect(mounted.filter((route) => !declared.includes(route) && !isExempt(route))).toEqual([]);
});

test("every declared route is mounted, and declared once", () => {
  expect(declared.filter((route) => !mounted.includes(route))).toEqual([]);
  // A second declaration has a later index than the first one that `indexOf` finds, so it is
  // reported.
  expect(declared.filter((route, index) => declared.indexOf(route) !== index)).toEqual([]);
});

test("every mounted route can be reached", () => {
  expect(hiddenRoutes(mounted)).toEqual([]);
});

test("what an outdated desktop would get wrong needs its revision", () => {
  const guarded = routesBehind(app, requireClientRev);
  const listed = NEEDS_REVISION.map(signatureOf);
  expect(listed.filter((route) => !guarded.includes(route))).toEqual([]);
  // The reverse check: a newly guarded route must be added to `NEEDS_REVISION` too.
  expect(guarded.filter((route) => !listed.includes(route))).toEqual([]);
});

test("only fields of the route are declared to hold long texts or lists", () => {
  const targets = [mainTarget, mobileTarget, adminTarget];
  const unknown = targets
    .flatMap((target) => target.routes)
    .flatMap(({ name, body, shape }) => {
      // Only the last part of a place counts: `body.starter.opening.nic.atLEL` gives "atLEL". A
      // declared field thus matches at whatever depth it stands.
      const fields = new Set(placesOf(shape).map(({ place }) => place.at(-1)));
      const named = [...(body?.longTexts ?? []), ...(body?.longLists ?? [])];
      return named.filter((field) => !fields.has(field)).map((field) => `${name} ${field}`);
    });
  expect(unknown).toEqual([]);
});

test("samples and exceptions name routes that exist", () => {
  const names = routes.map(({ name }) => name);
  const listed = [...Object.keys({ ...samples, ...refuses }), ...ignoresForeignIds];
  // The part after a "?" tells variants of one route apart, so "employees.list?x" is looked up as
  // "employees.list".
  expect(listed.filter((name) => !names.includes(name.split("?")[0] ?? ""))).toEqual([]);
});

test.each([
  ["auth.register", "body.utrNumber"],
  ["employees.create", "body.taxCode"],
  ["employees.create", "body.starter.opening.nic.atLEL"],
  ["employees.list", "query.search"],
  ["statutoryPay.maternity", "body.statutoryMaternityPay.relevantDate"],
  ["team.moveCompanies", "body.moves.0.companyIds.0"],
])("the sweep finds the fields of %s in its declaration: %s", (name, field) => {
  const places = routes
    .filter((route) => route.name === name)
    .flatMap(({ shape }) => placesOf(shape));
  // Positions in lists are parts of a place too, hence the zeros in `body.moves.0.companyIds.0`.
  expect(places.map(({ place }) => place.join("."))).toContain(field);
});
