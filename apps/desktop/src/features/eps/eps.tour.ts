import { addCompany } from "@quorvex/demo";
import type { Desktop } from "../../../test/desktop.ts";
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

async function withReadyEps(desktop: Desktop) {
  const { api } = await desktop.session();
  const { companyId } = await addCompany(api, {
    companyName: "Wharfe Print Ltd",
    payeReference2: "WP1",
  });
  const request = {
    taxYearStart: 2026,
    taxMonth: 7,
    empAllce: "yes",
    noPayment: { fromMonth: 1, toMonth: 6 },
  };
  await api.call("POST", `/eps/company/${companyId}`, request);
  return { params: { companyId } };
}

export const stops: Stop[] = [
  { name: "new", route: "/eps/:companyId" },
  { name: "ready", route: "/eps/:companyId", prepare: withReadyEps },
  {
    name: "settings",
    route: "/eps/:companyId",
    act: (app, language) =>
      app.page.getByRole("tab", { name: texts[language]("eps.settings.title") }).click(),
  },
];
