/** A few small clients whose pay runs are still to do, so that the dashboard looks like a bureau's. */
import type { Api } from "./api.ts";
import { addCompany, addEmployee } from "./office.ts";
import { BUREAU_CLERK } from "./staff.ts";

/** Other demo data refers to this client: a rejected pay run, and a claim by its references. */
export const GARAGE = {
  companyName: "Otley Road Garage",
  payeReference1: "123",
  payeReference2: "MC302",
  accountOfficeReference: "123PD00045678",
};

const CLIENTS = [
  {
    companyName: "Calder Valley Florists",
    companyFullAddress: "12 Market Street",
    companyCity: "Hebden Bridge",
    companyPostcode: "HX7 6AA",
    companyEmail: "shop@florists.example",
    payeReference2: "MC300",
    accountOfficeReference: "123PB00023456",
    companyType: "partnership",
    payrollType: "W1",
    staff: ["Iris Booth", "Poppy Lane"],
  },
  {
    companyName: "Headingley Dental Ltd",
    companyFullAddress: "48 North Lane",
    companyCity: "Leeds",
    companyPostcode: "LS6 3HU",
    companyEmail: "office@dental.example",
    payeReference2: "MC301",
    accountOfficeReference: "123PC00034567",
    companyType: "private_limited",
    payrollType: "M1",
    staff: ["Hana Malik", "Ruth Okoro", "Beth Firth"],
  },
  {
    ...GARAGE,
    companyFullAddress: "210 Otley Road",
    companyCity: "Leeds",
    companyPostcode: "LS16 5LA",
    companyEmail: "jo@garage.example",
    companyType: "solo_trader",
    payrollType: "M1",
    staff: ["Jo Barker"],
  },
];

/** Adds only the clients that aren't there yet. */
export async function addMoreClients(bureau: Api): Promise<void> {
  const { data } = await bureau.call<{ data: { companyName: string }[] }>(
    "GET",
    "/companies?limit=1000",
  );
  const { role: _role, jobTitle: _jobTitle, ...employed } = BUREAU_CLERK.form;
  await Promise.all(
    CLIENTS.map(async ({ staff, payrollType, ...company }, number) => {
      if (data.some(({ companyName }) => companyName === company.companyName)) return;
      const client = await addCompany(bureau, company);
      for (const [index, name] of staff.entries()) {
        const [firstName, lastName] = name.split(" ");
        const ids = { payrollId: `30${number}${index}`, nicNumber: `AB3000${number}${index}A` };
        await addEmployee(client, {
          form: { ...employed, ...ids, firstName, lastName, payrollType },
        });
      }
    }),
  );
}
