/** Protected links of every kind, made through the API from the demonstration data. */
import { documentsApi } from "@quorvex/contracts/api/documents";
import { payrollApi } from "@quorvex/contracts/api/payroll";
import { pathOf, type ResponseOf } from "@quorvex/contracts/api/route";
import { payrollRows } from "@quorvex/demo";
import type { System } from "@quorvex/server/test/wholeSystem/system";
import { idText } from "@quorvex/rules/rti/fieldText";
import { callerAt } from "@quorvex/server/test/httpCaller";
import { uploadFile } from "@quorvex/server/test/objectStore";

export const TOM = { ni: "AB100102A", dob: ["2", "7", "1991"] } as const;
export const LEAVER_NI = "AB100111A";
export const UTR = "2234567890";
export const ACCESS_CODE = "HARBOUR7";

const box = (title: string, rows: [string, string][]): string =>
  `<div class="box"><h3>${title}</h3>${rows.map(([name, value]) => `<div class="row"><span>${name}</span><b>${value}</b></div>`).join("")}</div>`;

/** Starts with a style sheet, which also tries to hide the site's own header. */
export const PAYSLIP_HTML = `<style>header{display:none}.cols{display:grid;grid-template-columns:repeat(4,1fr);gap:16px}.box{border:1px solid #ccc;padding:0 16px 16px}.row{display:flex;justify-content:space-between}</style><h2>Pennine Joinery Ltd</h2><div class="cols">${[
  box("Employee", [
    ["Name", "Tom Bailey"],
    ["Tax code", "1257L"],
  ]),
  box("Payments", [["Salary", "£3,000.00"]]),
  box("Deductions", [
    ["Tax", "£365.60"],
    ["NI", "£156.16"],
  ]),
  box("Net pay", [["Paid", "£2,478.24"]]),
].join("")}</div>`;

export const CONTRACT_HTML = `<h1>Service agreement</h1><ul><li>Monthly payroll</li><li>Pensions</li></ul><table class="w-full my-2 font-[Arial]"><tr><td class="border border-gray-300 p-2">Fee</td><td class="border border-gray-300 p-2 text-[#0a5d2e]">£45.00</td></tr></table>${"<p>The bureau runs the payroll from the details that the client gives it, and reports each payment to HMRC on or before payday.</p><br>".repeat(30)}<p>Signed at Leeds</p>`;

export const tokenOf = (url: string): string => url.split("/").at(-1) ?? "";

export async function linkMaker(system: System) {
  const { api, token } = await system.signIn();
  type Companies = { data: { _id: string; companyName: string }[] };
  const { data: companies } = await api.call<Companies>("GET", "/companies");
  const companyId =
    companies.find(({ companyName }) => companyName.startsWith("Pennine"))?._id ?? "";
  const client = { bureau: api, companyId };
  const rows = await payrollRows(client);
  const idOf = (ni: string): string => idText(rows.find((row) => row.nicNumber === ni)?._id);
  const link = async (path: string, body: object): Promise<string> =>
    (await api.call<{ url: string }>("POST", path, { channel: "copyLink", ...body })).url;

  const list = pathOf(payrollApi.employeePayrolls, { companyId, employeeId: idOf(TOM.ni) });
  const { data } = await api.call<ResponseOf<typeof payrollApi.employeePayrolls>>("GET", list);
  const payslipLinks = `/payroll/${data.payrolls.at(-1)?._id}/share-link`;

  return {
    client,
    token,
    idOf,
    payslip: () => link(payslipLinks, { payslipHtml: PAYSLIP_HTML }),
    revokePayslip: () => api.call("DELETE", payslipLinks, {}),
    p45: () => link(`/employees/${idOf(LEAVER_NI)}/p45`, {}),
    /** Only once the system's day is after the tax year's end. */
    p60: () => link(`/employees/${idOf(TOM.ni)}/p60`, { taxYear: 2026 }),
    async contract() {
      const form = {
        title: "Service agreement",
        type: "contract",
        html: CONTRACT_HTML,
        company: companyId,
      };
      const made = await api.call<ResponseOf<typeof documentsApi.create>>(
        "POST",
        documentsApi.create.path,
        form,
      );
      return link("/public-links", {
        kind: "document",
        resourceId: made.data._id,
        protection: { type: "utr" },
      });
    },
    async file(content: string) {
      const upload = { originalName: "October hours.txt", content };
      const file = await uploadFile({ call: callerAt(system.apiUrl) }, token, upload);
      return link("/public-links", {
        kind: "file",
        resourceId: file._id,
        protection: { type: "code", code: ACCESS_CODE },
      });
    },
  };
}

export type LinkMaker = Awaited<ReturnType<typeof linkMaker>>;
