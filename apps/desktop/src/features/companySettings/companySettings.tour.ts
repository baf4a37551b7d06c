import { openSettings, type SettingsTab } from "../../../test/companies.ts";
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

function stop(name: string, tab: SettingsTab, more: Pick<Stop, "as" | "act"> = {}): Stop {
  return {
    name,
    route: "/companies",
    as: more.as,
    async act(app, language, desktop) {
      await openSettings(app, "Pennine Joinery Ltd", tab, language);
      await more.act?.(app, language, desktop);
    },
  };
}

export const stops: Stop[] = [
  stop("association", "association"),
  stop("member", "payroll", { as: "member" }),
  stop("payroll", "payroll", {
    act(app, language) {
      const t = texts[language];
      return app.choose(t("numbering.format"), t("numbering.formats.initials"));
    },
  }),
  stop("holiday-year", "holiday", {
    act: (app, language) =>
      app.page
        .getByRole("radio", { name: texts[language]("companySettingsModal.holidayYear.fixed") })
        .check(),
  }),
  stop("timesheets", "timesheets"),
  stop("scheme", "scheme"),
];
