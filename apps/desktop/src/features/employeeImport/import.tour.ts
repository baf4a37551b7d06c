import { openImport } from "../../../test/employeeImport.ts";
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

const route = "/employees/:companyId";
const CSV = `Works No,Forename,Surname,NINO,DOB,Sex,Address,Town,Postcode,Pay Freq,Salary,Weekly Hours,Tax Code,Date Left,Shoe size
,Owen,Hughes,AB777002A,03/09/1985,M,3 Mill Lane,Otley,LS21,as agreed,,37.5,1257L,,9
1001,Siân,Price,AB777001A,12/04/1990,F,8 Moor Road,Leeds,LS6 4BJ,Monthly,32000,37.5,1257L,30/09/2026,5
1.2E+05,Mei,Lin,AB777003A,21/01/1998,F,14 High Street,Leeds,LS1 4AP,Monthly,30000,37.5,1257L,,4`;

const PART_TIMERS = `Works No,Name,Title,DOB,Started,Tax code,Student loan,Pay Freq,Pay,FTE,Weekly Hours,Weeks a year,Pension,Notes
Kitchen
1001,Price Siân,Mrs,12/04/1990,01/06/2021,1257L W1/M1,Plan 2 + PG,Monthly,2400,0.5,18.75,39,8%,maternity until May
1002,Lin Mei,Miss,21/01/2008,19/10/2026,BR,,Weekly,480,1,37.5,52,5 + 3,
1003,Hughes Owen,Mr,03/09/1985,01/06/2021,1257L,No,Monthly,2,450.00,1,37.5,52,5%,
On maternity leave
1004,Beth,Ms,03/09/1985,01/06/2021,1257L,No,Annual,30000,1,37.5,52,LGPS,`;

const OTHER_SOFTWARE = `Payroll No,Forename,Surname,DOB,Sex,Address 1,Address 2,Address 3,Postcode,Start Date,Pay Frequency,Hourly Rate,Employment Type,Tax Code,NHS Pension,Access Level,Account no.,Gross Pay To Date
4101,Siân,Price,12/04/1990,F,8 Moor Road,Otley,West Yorkshire,LS21 3AB,01/06/2021,Monthly,14.50,Zero hours,1257L,Yes,Manager,53340137,5600.00
4102,Mei,Lin,21/01/1998,F,14 High Street,Otley,West Yorkshire,LS21 1AP,01/06/2021,Monthly,15.20,Zero hours,BR,Yes,Staff,53340138,4100.00
4103,Owen,Hughes,03/09/1985,M,3 Mill Lane,Otley,West Yorkshire,LS21 1AP,01/06/2021,Monthly,15.20,Zero hours,1257L,No,Staff,53340139,900.00`;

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
  {
    name: "from-other-software",
    route,
    act: (app, language) => openImport(app, "CSV", OTHER_SOFTWARE, { language }),
  },
  {
    name: "part-timers",
    route,
    async act(app, language) {
      await openImport(app, "CSV", PART_TIMERS, { language });
      const t = texts[language];
      for (const answer of [
        t("idStep.origin.existing"),
        t("idStep.salaryPeriod.own"),
        t("idStep.partTime.fullTime"),
      ]) {
        await app.page.getByRole("radio", { name: answer }).click();
      }
    },
  },
];
