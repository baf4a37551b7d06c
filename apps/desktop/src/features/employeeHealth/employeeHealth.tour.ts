import type { Desktop } from "../../../test/desktop.ts";
import { companyWith, hourly } from "../../../test/payRun.ts";
import type { Stop } from "../../../test/stop.ts";
import { texts as runTexts } from "../payRunWizard/texts.ts";
import { texts } from "./texts.ts";

async function addStaffWithIssues(desktop: Desktop) {
  const { companyId } = await companyWith(desktop, [
    { firstName: "Ben", lastName: "Ash", hoursBand: "", taxCode: "BR" },
    { firstName: "Olive", lastName: "Birch", dateOfBirth: "1955-01-01" },
    hourly("Tom", "Kaya", 12.5),
    { firstName: "Cal", lastName: "Reed", workplacePension: "" },
    { firstName: "Dee", lastName: "Cole", workplacePension: "" },
  ]);
  return { params: { companyId } };
}

export const stops: Stop[] = [
  {
    name: "review",
    route: "/payroll/:companyId/new",
    prepare: addStaffWithIssues,
    async act(app, language) {
      const t = texts[language];
      await app.button(runTexts[language]("createPayrollModal.employeeSearch.selectAll")).click();
      await app.button(t("common.next")).click();
      await app.button(t("common.next")).click();
      await app.page.getByRole("region", { name: t("healthCheck.title") }).waitFor();
    },
  },
];
