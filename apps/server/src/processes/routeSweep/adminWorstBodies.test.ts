import { fileURLToPath } from "node:url";
import { ADMIN_API } from "@quorvex/contracts/api/adminApi";
import { ADMIN_API_PREFIX } from "@quorvex/contracts/api/admin/shared";
import type { Route } from "@quorvex/contracts/api/route";
import { ADMIN_TEST_VALUES } from "../../../test/adminProcess.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { floodWithWorstBodies } from "../../../test/sweep/flood.ts";
import { startMain } from "../../../test/sweep/mainTarget.ts";
import { sweptRoutes, type SweptRoute } from "../../../test/sweep/requests.ts";
import type { Shape } from "../../../test/sweep/shapes.ts";
import type { SweepTarget } from "../../../test/sweep/sweep.ts";
import { worstBodiesOf } from "../../../test/sweep/worstBodies.ts";
import { makeAdmin } from "../../../test/transfers.ts";
import { signAccessToken } from "../../admin/auth/jwt.ts";
import { seedTaxYearConfigs } from "../../admin/seed/seedTaxYears.ts";
import { TaxYearConfigs } from "../../records/admin/taxYearConfigs.ts";

const TABLE_FILE = new URL(
  "../../../../../packages/contracts/src/api/adminApi.ts",
  import.meta.url,
);
const { fpsValidator, epsValidator, ...others } = ADMIN_API;

/** A function declares these routes, so that their types can't be read from the source. */
const VALIDATOR_BODY: Shape = {
  kind: "object",
  fields: Object.fromEntries(
    ["xml", "taxYear", "xsd", "xslt"].map((name) => [
      name,
      { shape: { kind: "text" }, isOptional: false },
    ]),
  ),
};

function validatorRoutes(name: string, routes: Readonly<Record<string, Route>>): SweptRoute[] {
  const field = (shape: Shape) => ({ shape, isOptional: false });
  const fields = { params: field({ kind: "object", fields: {} }), body: field(VALIDATOR_BODY) };
  return Object.values(routes).map((route) => ({
    ...route,
    name,
    shape: { kind: "object", fields },
  }));
}

const target: Pick<SweepTarget, "routes" | "samples"> = {
  routes: [
    ...sweptRoutes(others, { file: fileURLToPath(TABLE_FILE), name: "ADMIN_API" }),
    ...validatorRoutes("fpsValidator", fpsValidator),
    ...validatorRoutes("epsValidator", epsValidator),
  ].map((route) => ({ ...route, path: ADMIN_API_PREFIX + route.path })),
  samples: {},
};

floodWithWorstBodies(async () => {
  const main = await startMain();
  const settings = { ...main.settings, ...ADMIN_TEST_VALUES, MONGODB_URI: main.databaseUri };
  loadTestSettings(settings);
  await seedTaxYearConfigs();
  const taxYear = await TaxYearConfigs.findOne().orFail();
  const tokenOf = async () => signAccessToken({ sub: (await makeAdmin(main)).id });
  return {
    app: "admin-api",
    settings,
    ...worstBodiesOf(target, { [`${ADMIN_API_PREFIX}/tax-years/:id`]: taxYear.id }),
    token: await tokenOf(),
    signIn: `${ADMIN_API_PREFIX}/auth/login`,
    small: { path: `${ADMIN_API_PREFIX}/auth/me`, token: await tokenOf() },
    stop: () => main.stop(),
  };
});
