/** Creates client companies and their employees. */
import type { Api } from "./api.ts";
import type { Person } from "./staff.ts";

/** A company and the bureau that runs its payroll. */
export interface Client {
  bureau: Api;
  companyId: string;
}

interface Created {
  data: { _id: string };
}

/** Creates a client company with its HMRC references and a pension scheme. */
export async function addCompany(bureau: Api, details: object = {}): Promise<Client> {
  const { data } = await bureau.call<Created>("POST", "/companies", {
    companyName: "Pennine Joinery Ltd",
    companyType: "private_limited",
    payeReference1: "123",
    payeReference2: "PJ4567",
    accountOfficeReference: "123PA00012345",
    utrNumber: "2234567890",
    companyFullAddress: "Unit 3, Canal Road",
    companyCity: "Leeds",
    companyPostcode: "LS12 2TU",
    ...details,
  });
  await bureau.call("PUT", `/companies/${data._id}/pension-scheme`, { reliefMethod: "net_pay" });
  return { bureau, companyId: data._id };
}

/** Returns the employee's id. */
export async function addEmployee(
  { bureau, companyId }: Client,
  { form, records = [], benefits = [] }: Person,
): Promise<string> {
  const { data } = await bureau.call<Created>("POST", "/employees", { companyId, ...form });
  for (const [part, entered] of records) {
    await bureau.call("PUT", `/employees/${data._id}/${part}`, entered);
  }
  for (const benefit of benefits) {
    await bureau.call("POST", `/api/benefits/${data._id}`, benefit);
  }
  return data._id;
}
