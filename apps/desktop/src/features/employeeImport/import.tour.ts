import { openImport } from "../../../test/employeeImport.ts";
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

const route = "/employees/:companyId";
const CSV = `Works No,Forename,Surname,NINO,DOB,Shoe size
1001,Siân,Price,AB777001A,12/04/1990,5
,Owen,Hughes,AB777002A,03/09/1985,9
1.2E+05,Mei,Lin,AB777003A,21/01/1998,4`;

export const stops: Stop[] = [
  ...(["file", "preview", "mapping"] as const).map((upTo): Stop => ({
    name: upTo,
    route,
    act: (app, language) => openImport(app, "CSV", CSV, { language, upTo }),
  })),
  {
    name: "payroll-ids",
    route,
    async act(app, language) {
      await openImport(app, "CSV", CSV, { language });
      await app.page.getByRole("radio", { name: texts[language]("idStep.origin.new") }).click();
    },
  },
];
