/** Sign-ins per second, and the response times of a large company's lists. */
import { Employees } from "../src/records/workforce/employees.ts";
import type { ApiProcess } from "../test/apiProcess.ts";
import { makeUser, PASSWORD, signedIn, type SignedInOwner } from "../test/people.ts";
import { EMPLOYER_REFERENCES, employeeFields, payReportably } from "../test/reportableRuns.ts";
import { inMs, type Report } from "./report.ts";
import { withApiProcess } from "./timing.ts";

/** The production bcrypt cost; tests use a lower one. */
const WORK_FACTOR = { BCRYPT_COST: "12" };
const SIGN_INS = 60;
const AT_ONCE = 10;

const SIZES = [200, 2_000] as const;
const PAYDAYS = ["2026-07-31", "2026-08-28", "2026-09-30"] as const;
/** The first requests warm the process up; the fastest one is reported. */
const TIMES = 12;

const LISTS = {
  companies: () => "/companies",
  employees: (id: string) => `/employees/company/${id}?limit=5000`,
  "pay runs": (id: string) => `/payroll/company/${id}/batch`,
  "the pay-run wizard's rows": (id: string) => `/employees/company/${id}/payroll-create`,
} as const;

async function benchSignIns({ call }: ApiProcess, report: Report): Promise<void> {
  const addresses = Array.from({ length: AT_ONCE }, (_, index) => `clerk-${index}@example.com`);
  await Promise.all(addresses.map((email) => makeUser({ email })));
  const signIn = async (email: string): Promise<void> => {
    const answer = await call("POST", "/auth/login", { body: { email, password: PASSWORD } });
    const { status } = answer.body as { status: string };
    if (status !== "success") throw new Error(JSON.stringify(answer.body));
  };
  const signInAgain = async (email: string): Promise<void> => {
    for (let done = 0; done < SIGN_INS; done += AT_ONCE) {
      await signIn(email);
    }
  };
  await Promise.all(addresses.map(signIn));
  const startedAt = performance.now();
  await Promise.all(addresses.map(signInAgain));
  const seconds = (performance.now() - startedAt) / 1000;
  report("sign-ins, by one API process", `${(SIGN_INS / seconds).toFixed(1)} a second`);
}

async function officeOf(size: number): Promise<SignedInOwner> {
  const office = await signedIn("agent");
  const { company } = office;
  await company.set(EMPLOYER_REFERENCES).save();
  await Employees.insertMany(
    Array.from({ length: size }, (_, index) => ({
      ...employeeFields(index + 1),
      hoursBand: "D",
      companyId: company._id,
    })),
  );
  const people = (await Employees.find({ companyId: company._id })).map((employee) => ({
    employee,
  }));
  for (const payDay of PAYDAYS) {
    await payReportably(company, payDay, people, { submissionStatus: "accepted" });
  }
  return office;
}

async function fastest({ call }: ApiProcess, path: string, token: string): Promise<number> {
  const times: number[] = [];
  for (let time = 0; time < TIMES; time += 1) {
    const startedAt = performance.now();
    const { status } = await call("GET", path, { token });
    times.push(performance.now() - startedAt);
    if (status !== 200) throw new Error(`${path}: ${status}`);
  }
  return Math.min(...times);
}

async function benchLists(api: ApiProcess, report: Report): Promise<void> {
  const [small, large] = await Promise.all(SIZES.map(officeOf));
  if (!small || !large) throw new Error("no offices");
  for (const [name, pathOf] of Object.entries(LISTS)) {
    const ofSmall = await fastest(api, pathOf(small.company.id), small.token);
    const ofLarge = await fastest(api, pathOf(large.company.id), large.token);
    report(`${name}, at 200 and 2,000 employees`, `${inMs(ofSmall)}, ${inMs(ofLarge)}`);
  }
}

export default function benchResponses(report: Report): Promise<void> {
  return withApiProcess(async (api) => {
    await benchSignIns(api, report);
    await benchLists(api, report);
  }, WORK_FACTOR);
}
