/*
 * Floods the main API with the worst bodies its routes could be sent, plus one real pay run of the
 * largest size. The set-up in this process fills the database, and the flooded program gets that
 * database's address through its settings. The records must therefore exist before the returned
 * plan is used.
 */
import { payrollApi } from "@quorvex/contracts/api/payroll";
import { pathOf } from "@quorvex/contracts/api/route";
import { hire } from "../../../test/payHistory.ts";
import { payRunWizard } from "../../../test/payRunWizard.ts";
import { makeCompany } from "../../../test/people.ts";
import { EMPLOYER_REFERENCES } from "../../../test/reportableRuns.ts";
import { floodWithWorstBodies } from "../../../test/sweep/flood.ts";
import { TODAY } from "../../../test/sweep/mainFixtures.ts";
import { type MainSetup, mainTarget, startMain } from "../../../test/sweep/mainTarget.ts";
import { type WorstBody, worstBodiesOf } from "../../../test/sweep/worstBodies.ts";
import { settings } from "../../platform/settings.ts";
import { Companies } from "../../records/workforce/companies.ts";

/** For as many people as one run can pay. A copied payment would be refused, as nobody is paid twice. */
async function largestPayRun({ call, owner }: MainSetup): Promise<WorstBody> {
  // The new company gets the owner's agent, so that the owner's token can be used for its pay run.
  const { agentId } = await Companies.findById(owner.ids["companyId"]).orFail();
  const company = await makeCompany({ agentId, ...EMPLOYER_REFERENCES });
  // Takes the limit from the settings, so the body grows along with it.
  const ids = await hire(company, settings().MAX_MULTI_EMPLOYEES);
  // Gives each person an empty object: nothing is set for them individually.
  const people = Object.fromEntries(ids.map((id) => [String(id), {}]));
  const wizard = payRunWizard({ call }, { token: owner.token ?? "", company });
  const run = { paymentDate: TODAY, employees: await wizard.entries(TODAY, people), multi: true };
  return {
    name: "a real pay run",
    method: "POST",
    url: pathOf(payrollApi.createRun, { companyId: company.id }),
    json: Buffer.from(JSON.stringify(run)),
    isIgnored: false,
  };
}

floodWithWorstBodies(async () => {
  // Started first, as both the hiring and the pay run below need its database and owner.
  const main = await startMain();
  const { owner, strangers, databaseUri } = main;
  // A large office reads long lists.
  await hire(await Companies.findById(owner.ids["companyId"]).orFail(), 5_000);
  // The database gets a minute (60,000 ms) to respond, as the flood makes it slow. `accepted`
  // holds a body that is meant to succeed, unlike a merely oversized one.
  return {
    app: "quorvex-backend",
    settings: {
      ...main.settings,
      MONGODB_URI: databaseUri,
      DATABASE_TIMEOUT_MS: "60000",
    },
    accepted: [await largestPayRun(main)],
    ...worstBodiesOf(mainTarget, owner.ids),
    token: owner.token,
    signIn: "/auth/login",
    small: { path: "/companies", token: strangers["another account"]?.token },
    stop: () => main.stop(),
  };
});
