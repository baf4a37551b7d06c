/** Plays a tax year of two employers through the API, and collects what the product calls ready for HMRC. */
import type { EpsInput } from "@quorvex/contracts/eps";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { config } from "@quorvex/rules/taxYear/taxYearConfig";
import { buildEPSXML } from "../src/hmrc/eps/epsXml.ts";
import { prepareEps } from "../src/hmrc/eps/preparation/prepareEps.ts";
import { buildFPSXML, fpsEmployeeGroups } from "../src/hmrc/fps/fpsXml.ts";
import type { MessageKind } from "../src/hmrc/govtalk/hmrcService.ts";
import { PayrollBatches } from "../src/records/payRuns/payrollBatches.ts";
import { Companies, type Company } from "../src/records/workforce/companies.ts";
import { EmployeeBenefits } from "../src/records/workforce/employeeBenefits.ts";
import { type EmployeeRecord, Employees } from "../src/records/workforce/employees.ts";
import type { TestApi } from "./api.ts";
import { paydaysOf, paySituations, type Situation } from "./paySituations.ts";
import { payRunWizard, type WizardEntry } from "./payRunWizard.ts";
import { signedIn, type SignedInOwner } from "./people.ts";
import { EMPLOYER_REFERENCES, reportableEmployee } from "./reportableRuns.ts";
import { loadTestSettings } from "./settings.ts";

/**
 * One message with what is needed to trace it back. The entries are pushed in the order in which
 * the play awaits its steps.
 */
export interface ReadyMessage {
  what: string;
  kind: MessageKind;
  /** The day on which the product called it ready. */
  today: Day;
  xml: string;
  /** The person of each Employee element. */
  people: string[];
}

/**
 * Pairs of an employee and what the wizard enters for them. The pairs keep the whole record, from
 * which pay takes the id.
 */
type Payments = readonly (readonly [EmployeeRecord, WizardEntry])[];

/**
 * The steps of one employer share `messages` and `today` through this closure. Call wakeUpOn
 * before pay, reportLeaver or summarise, since `today` starts empty. Hiring doesn't read it.
 */
function employer(api: TestApi, office: SignedInOwner) {
  const { company, user, token } = office;
  const messages: ReadyMessage[] = [];
  const wizard = payRunWizard(api, office);
  let today: Day = "";

  /** Keeps the messages of the runs that HMRC hasn't got yet, and has HMRC accept them. */
  async function sendRuns(what: string): Promise<void> {
    // Whatever isn't accepted yet belongs to the step just played, because each earlier step ended
    // with its runs accepted. Finding no run is no error: then nothing is collected.
    const runs = await PayrollBatches.find({
      company: company._id,
      submissionStatus: { $ne: "accepted" },
    });
    for (const { fpsJSON, submissionStatus, fpsValidation } of runs) {
      // Stops the play at the first run that isn't ready, with its validation result in the error.
      // Nothing is marked as accepted then.
      if (submissionStatus !== "ready" || !fpsJSON) {
        throw new Error(`${what} of ${today}: ${JSON.stringify(fpsValidation)}`);
      }
      // One surname for each group, in the order of the groups. A missing surname becomes an empty
      // string, so that the positions still match.
      const people = fpsEmployeeGroups(fpsJSON.employeeData).map(
        ({ primary }) => fpsJSON.employeeData[primary]?.surname ?? "",
      );
      messages.push({ what, kind: "FPS", today, xml: buildFPSXML(fpsJSON, config), people });
    }
    const ids = runs.map(({ _id }) => _id);
    // Without this the next step would find the same runs again and collect their messages twice.
    await PayrollBatches.updateMany({ _id: { $in: ids } }, { submissionStatus: "accepted" });
  }

  return {
    messages,

    // Moves both clocks together: `today`, which this helper passes on, and the setting that the
    // application gets.
    wakeUpOn(day: Day): void {
      today = day;
      loadTestSettings({ QUORVEX_TODAY: day });
    },

    async hire(name: string, { record, benefits = [] }: Situation): Promise<EmployeeRecord> {
      // Runs of anything but the letters a to z become one space, and 35 characters are kept.
      // "paid W1" and "paid W2" both give "paid W ", so surnames may repeat. A last name in
      // `record` wins over this one.
      const lastName = name.replaceAll(/[^a-z]+/giu, " ").slice(0, 35);
      const employee = await reportableEmployee(company, { hoursBand: "D", lastName, ...record });
      const own = { employee: employee._id, company: company._id, createdBy: user._id };
      // `own` is spread last, so a benefit belongs to this employee and company whatever the
      // situation holds.
      await Promise.all(benefits.map((benefit) => EmployeeBenefits.create({ ...benefit, ...own })));
      return employee;
    },

    async pay(what: string, payments: Payments, run: object = {}): Promise<void> {
      // Keyed by employee id, so a person listed twice would keep only the last entry.
      const people = payments.map(([{ id }, entry]) => [id, entry] as const);
      const { status, body } = await wizard.pay(today, Object.fromEntries(people), run);
      if (status !== 200) throw new Error(`${what} of ${today}: ${JSON.stringify(body)}`);
      await sendRuns(what);
    },

    /** Reports a leaving that no payment reports. */
    async reportLeaver({ id }: EmployeeRecord): Promise<void> {
      const path = `/payroll/company/${company.id}/employee/${id}/leaver-fps`;
      const { status, body } = await api.call("POST", path, { token });
      if (status !== 200) throw new Error(`a leaver of ${today}: ${JSON.stringify(body)}`);
      // The response isn't read for the message. The run is looked up in the database, as after a
      // payment.
      await sendRuns("a leaver without a payment");
    },

    async summarise(what: string, input: EpsInput): Promise<void> {
      // Reads the company afresh, because the play changes it between steps, as playSoleTrader
      // does when the scheme ceases. The document in `office` would still hold the old values.
      const record = await Companies.findById(company._id).orFail().lean<Company>();
      const { status, epsJSON, check, epsValidation } = await prepareEps({
        company: record,
        input,
        today,
      });
      if (status !== "ready" || !epsJSON) {
        throw new Error(`${what} of ${today}: ${JSON.stringify([check, epsValidation])}`);
      }
      messages.push({ what, kind: "EPS", today, xml: buildEPSXML(epsJSON), people: [] });
    },
  };
}

type Employer = ReturnType<typeof employer>;

const UTR = "2234567890";
/**
 * Digits are kept as strings, since a number would lose the leading zero of "01234567" and
 * "010203".
 */
const BANK = {
  holder: "Öztürk & Sons",
  accountNo: "01234567",
  sortCode: "010203",
  buildingSocRef: "A/1-2",
};

/** An agent's client, with an employee for each situation. */
async function playClient(api: TestApi, year: number): Promise<ReadyMessage[]> {
  const office = await signedIn("agent", {
    title: "Mrs",
    payeAgentIdCode: "AG-12345",
    agentName: "Ledger & Sons (Leeds)",
    companyFullAddress: "Suite #2, 1 Agent Street",
    companyPostcode: "ls1 4ab",
    companyTelephone: "+44 113 496 0000",
  });
  const rtiSettings = {
    levy: { liable: true },
    bankAccount: BANK,
    // A small employer gets compensation on top of the statutory pay.
    serByYear: { [year]: { eligible: true } },
  };
  await office.company.set({ ...EMPLOYER_REFERENCES, utrNumber: UTR, rtiSettings }).save();
  const client = employer(api, office);
  const [october, december] = paydaysOf(year);

  // Hiring in parallel still gives unique employee numbers: reportableEmployee raises its counter
  // before it waits for anything.
  const staff = await Promise.all(
    Object.entries(paySituations(year)).map(async ([name, situation]) => ({
      ...situation,
      employee: await client.hire(name, situation),
    })),
  );
  // Someone without `paid` is in runs 0 and 1 but not in run 2, where `paid[2]` is undefined. Only
  // a situation with a third entry gets the extra payment.
  const paidOn = (run: number) =>
    staff.flatMap(({ employee, paid = [{}, {}] }): Payments => {
      const entry = paid[run];
      return entry ? [[employee, entry]] : [];
    });
  client.wakeUpOn(october);
  await client.pay("the first payday", paidOn(0));
  // Changes of circumstances are saved between the paydays, so the first run is made without them
  // and the second with them.
  await Promise.all(staff.map(({ employee, since = {} }) => employee.set(since).save()));
  client.wakeUpOn(december);
  await client.pay("the second payday", paidOn(1));
  await client.pay("an extra payment", paidOn(2));
  await summariseYear(client, year);

  const names = ["Low", "Brown"];
  const [joan, ben] = await Promise.all(names.map((name) => client.hire(name, {})));
  // Two names give two employees, so this return only narrows the types.
  if (!joan || !ben) return [];
  client.wakeUpOn(`${year + 1}-03-31`);
  await client.pay("the last month", [
    [joan, {}],
    [ben, {}],
  ]);
  // For 2025 this is 2 April 2026: after the payment of 31 March, and before the tax year ends on
  // 5 April. No payment reports the leaving, so reportLeaver has to.
  const leavingDetails = { status: true, dateOfLeaving: new Date(`${year + 1}-04-02`) };
  await ben.set({ leavingDetails: { ...leavingDetails, reasonForLeaving: "RES" } }).save();
  // Weeks 53, 54 and 56.
  client.wakeUpOn(`${year + 1}-04-05`);
  await client.reportLeaver(ben);
  const weekly = await Promise.all(
    (["W1", "W2", "W4"] as const).map((payrollType) =>
      client.hire(`paid ${payrollType}`, { record: { payrollType } }),
    ),
  );
  const payments = weekly.map((employee) => [employee, { salary: 900 }] as const);
  await client.pay("the year's last day", payments, { finalSubmission: "year" });

  // The arrears fall in the next tax year, so they are played only if the rules have a
  // configuration for it. For 2025 that is the year that starts in 2026.
  if (config[taxYearFromStart(year + 1).label]) {
    client.wakeUpOn(`${year + 1}-04-30`);
    const arrears = { closedYearArrears: { amount: 2_000 } };
    await client.pay("arrears of the closed year, and its correction", [[joan, arrears]]);
  }
  return client.messages;
}

/** Up to 2025-26, a claim names the sectors of state aid, or says that the rules don't apply. */
function stateAidOf(year: number): readonly EpsInput["deMinimis"][] {
  // The year is the one in which the tax year starts: 2025 gives two claims, and 2026 gives one
  // without any state aid.
  if (year > 2025) return [{}];
  return [{ Agri: true, FisheriesAqua: true, RoadTrans: true, Indust: true }, { NA: true }];
}

/** An EPS with each item, on the last day of the calendar year, in tax month 9. */
async function summariseYear(client: Employer, year: number): Promise<void> {
  // Tax month 9 runs from 6 December to 5 January.
  const month = { taxYearStart: year, taxMonth: 9 };
  await client.summarise("recovered statutory pay and the levy", month);
  await client.summarise("CIS deductions and an account", {
    ...month,
    cisSuffered: "1234.56",
    includeAccount: true,
  });
  for (const deMinimis of stateAidOf(year)) {
    await client.summarise("an Employment Allowance", { ...month, empAllce: "yes", deMinimis });
  }
  await client.summarise("no Employment Allowance", { ...month, empAllce: "no" });
  await client.summarise("months without payments", {
    ...month,
    noPayment: { fromMonth: 1, toMonth: 6 },
  });
}

/** An employer without an agent, a sole trader, whose scheme ceases. */
async function playSoleTrader(api: TestApi, year: number): Promise<ReadyMessage[]> {
  const office = await signedIn("employer");
  const ceased = `${year}-11-20`;
  await office.company
    .set({
      ...EMPLOYER_REFERENCES,
      companyType: "solo_trader",
      utrNumber: UTR,
      companyEmail: "office@example.com",
      companyTelephone: "+44 113 496 0000",
    })
    .save();
  const trader = employer(api, office);
  // Hired before the first wakeUpOn, which is fine because hire doesn't use the day.
  const baker = await trader.hire("Baker", {});
  trader.wakeUpOn(`${year}-10-30`);
  await trader.pay("an employer's own pay run", [[baker, {}]]);
  trader.wakeUpOn(`${year}-11-30`);
  await trader.summarise("inactivity", {
    taxYearStart: year,
    taxMonth: 8,
    inactivity: { months: 6 },
  });
  const leavingDetails = { status: true, dateOfLeaving: new Date(ceased), reasonForLeaving: "RED" };
  // Written straight to the database, so `baker` and `office.company` keep their old values. The
  // steps below use only their ids.
  await Employees.updateOne({ _id: baker._id }, { leavingDetails });
  const schemeCeased = { status: true, date: new Date(ceased), reason: null };
  await Companies.updateOne({ _id: office.company._id }, { schemeCeased });
  await trader.summarise("a scheme that has ceased", {
    taxYearStart: year,
    taxMonth: 8,
    final: { forYear: false, schemeCeased: true, dateCeased: ceased },
  });
  // The day is still 30 November, ten days after the scheme ceased and the baker left.
  await trader.pay("the last pay run of a scheme", [[baker, {}]], { finalSubmission: "ceased" });
  return trader.messages;
}

/**
 * One employer after the other, not in parallel: both move the same QUORVEX_TODAY setting, and
 * would change the day under each other's steps.
 */
export async function reportYear(api: TestApi, year: number): Promise<ReadyMessage[]> {
  return [...(await playClient(api, year)), ...(await playSoleTrader(api, year))];
}
