/** The way to the first live pay run: an operator stores HMRC's own files, and a run becomes ready by them. */
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { expect, test } from "vitest";
import { startTestApi } from "../../../test/api.ts";
import { HAS_HMRC_FILES, HMRC_YEARS, hmrcPath } from "../../../test/hmrcFiles.ts";
import { payRunWizard } from "../../../test/payRunWizard.ts";
import { signedIn } from "../../../test/people.ts";
import { EMPLOYER_REFERENCES, reportableEmployee } from "../../../test/reportableRuns.ts";
import { openScriptDatabase } from "../../../test/scripts.ts";
import { SUBMISSION_ELEMENT } from "../../hmrc/govtalk/envelope.ts";
import { clock } from "../../platform/clock.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { loadTestSettings } from "../../../test/settings.ts";

const LIVE = { HMRC_ENV: "live", QUORVEX_TODAY: "" };

loadTestSettings(LIVE);
/** In live mode the clock can't be moved, so HMRC's files have to cover the real day. */
const today = clock.today();
const { label } = taxYearOf(today);
const isCovered = HAS_HMRC_FILES && HMRC_YEARS.some((year) => year === label);

test.skipIf(!isCovered)(
  "a run becomes ready in live mode once HMRC's release is stored (needs HMRC_RTI_FILES of this year)",
  async () => {
    const api = await startTestApi(LIVE);
    const scripts = await openScriptDatabase(api.database.uri);
    const office = await signedIn("agent");
    await office.company.set(EMPLOYER_REFERENCES).save();
    const wizard = payRunWizard(api, office);
    const statusOfNewRun = async () => {
      const employee = await reportableEmployee(office.company, { hoursBand: "D" });
      await wizard.pay(today, { [employee.id]: {} });
      const run = await PayrollBatches.findOne().sort({ _id: -1 }).orFail().lean();
      return run.submissionStatus;
    };
    expect(await statusOfNewRun()).toBe("draft");

    const files = ["xsd", "xslt"].map((type) => hmrcPath(label, SUBMISSION_ELEMENT.FPS, type));
    const stored = await scripts.run(`store-rti-schema FPS ${files.join(" ")}`);
    expect(stored).toMatchObject({ exitCode: 0, stderr: "" });
    expect(stored.stdout).toContain(`EPS ${label}: still missing.`);
    expect(await statusOfNewRun()).toBe("ready");
    await scripts.close();
    await api.stop();
  },
);
