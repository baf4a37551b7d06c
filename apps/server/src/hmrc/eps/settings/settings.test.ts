import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { generateToken } from "../../../core/access/signInToken.ts";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { Logs } from "../../../records/core/logs.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { reportingCompany } from "../../../../test/reportableRuns.ts";

let api: TestApi;
let company: CompanyRecord;
let token: string;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  const made = await reportingCompany({ utrNumber: "2234567890" });
  company = made.company;
  token = await generateToken(made.agent);
});

const call = (method: string, body?: object) =>
  api.call(method, `/eps/company/${String(company._id)}/settings`, { token, body });

const BANK = { holder: "Owner & Co", accountNo: "01234567", sortCode: "010203" };

test("submitted settings replace the stored ones, and the others are kept", async () => {
  const first = await call("PUT", {
    levy: { liable: true, annualAllowance: 0 },
    bankAccount: BANK,
  });
  expect(first.status).toBe(200);
  const sent = {
    serByYear: { 2026: { eligible: true, source: "declared", previousYearNics: 44_000.3 } },
    annualScheme: null,
    payePaymentFrequency: "quarterly",
    bankAccount: null,
    epsBroughtForward: {
      2026: {
        paid: { smp: "12.50", spbpNI: "" },
        payBill: 0,
        eaClaimed: true,
        levyReported: false,
      },
    },
    accountsOfficeReference: "not this one's to change",
  };
  const answer = await call("PUT", sent);
  const { data } = (await call("GET")).body;
  expect(data).toEqual({
    rtiSettings: {
      ...sent,
      hmrcPaymentFrequency: "quarterly",
      levy: { liable: true, annualAllowance: 0 },
      epsBroughtForward: {
        2026: {
          paid: { smp: 12.5, spbpNI: null },
          payBill: 0,
          eaClaimed: true,
          levyReported: false,
        },
      },
      accountsOfficeReference: "123PA00012345",
    },
    companyName: company.companyName,
    companyType: "private_limited",
    limitedCompany: true,
    utrValid: true,
  });
  expect(answer.body).toEqual({ success: true, data: { rtiSettings: data.rtiSettings } });

  const entries = await Logs.find({ companyId: company._id }).sort({ _id: 1 }).lean();
  expect(entries[0]?.meta).toMatchObject({ updatedFields: ["levy", "bankAccount"] });
  expect(JSON.stringify(entries)).not.toContain(BANK.accountNo);
});

test("the audit log names only the settings that were changed, though the form saves all", async () => {
  const form = {
    serByYear: { 2026: { eligible: false, source: "declared" } },
    levy: { liable: false, annualAllowance: 15_000 },
    annualScheme: null,
    payePaymentFrequency: "monthly",
    bankAccount: null,
    epsBroughtForward: {
      2026: { paid: { smp: 0 }, payBill: 0, cisSetOff: null, eaClaimed: false },
    },
  };
  await call("PUT", form);
  await call("PUT", { ...form, levy: { liable: true, annualAllowance: 15_000 } });
  await call("PUT", { ...form, levy: { liable: true, annualAllowance: 0 } });
  const entries = await Logs.find({ companyId: company._id }).sort({ _id: 1 }).lean();
  const named = entries.map(({ diff }) => Object.values(diff ?? {}).flatMap(Object.keys));
  expect(named).toEqual([["serByYear"], ["levy"], ["levy"]]);
});

test.each<[body: object, field: string, code?: string]>([
  [{ levy: { liable: true, annualAllowance: 15_001 } }, "levy.annualAllowance"],
  [{ levy: { liable: true, annualAllowance: 1.5 } }, "levy.annualAllowance"],
  [{ epsBroughtForward: { 2026: { payBill: 1.234 } } }, "epsBroughtForward.2026.payBill"],
  [{ epsBroughtForward: { 2026: { payBill: "-1" } } }, "epsBroughtForward.2026.payBill"],
  [{ epsBroughtForward: { 2026: { paid: { ssp: 1 } } } }, "epsBroughtForward.2026.paid"],
  [{ serByYear: { next: { eligible: true } } }, "serByYear.next"],
  [{ annualScheme: { payMonth: 13 } }, "annualScheme.payMonth"],
  [{ bankAccount: { ...BANK, sortCode: "01-02-03" } }, "bankAccount", "EPS_ACCOUNT_SORTCODE"],
  [{ bankAccount: { ...BANK, holder: "n".repeat(29) } }, "bankAccount", "EPS_ACCOUNT_HOLDER"],
])("%j is refused, and nothing is stored", async (body, field, code = "EPS_SETTINGS_INVALID") => {
  const answer = await call("PUT", { payePaymentFrequency: "monthly", ...body });
  expect(answer).toMatchObject({
    status: 400,
    body: { code, field },
  });
  const stored = await Companies.findById(company._id).lean();
  expect(stored?.rtiSettings?.payePaymentFrequency).toBeUndefined();
});
