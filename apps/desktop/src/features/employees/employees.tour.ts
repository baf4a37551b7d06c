import { addCompany } from "@quorvex/demo";
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

const route = "/employees/:companyId";

const openMenu: NonNullable<Stop["act"]> = (app, language) =>
  app.button(texts[language]("employees.actions.of", { name: "Amara Okafor" })).click();

export const stops: Stop[] = [
  { name: "list", route },
  {
    name: "empty",
    route,
    async prepare(desktop) {
      const company = { companyName: "Empty Desk Ltd", payeReference2: "ED27" };
      const { companyId } = await addCompany((await desktop.session()).api, company);
      return { params: { companyId } };
    },
  },
  {
    name: "leaver",
    route,
    async act(app, language, desktop) {
      await openMenu(app, language, desktop);
      await app.page
        .getByRole("menuitem", { name: texts[language]("employees.actions.markLeaver") })
        .click();
    },
  },
];
