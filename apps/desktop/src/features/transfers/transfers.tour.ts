/*
 * Supplies the tour's stops for the transfer screens: the list, an open transfer and the claim
 * dialog. The first two need a pending offer, which `offerCompany` prepares.
 */
import { addCompany, openSecondBureau, SECOND_LOGIN } from "@quorvex/demo";
import type { Desktop } from "../../../test/desktop.ts";
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

async function offerCompany(desktop: Desktop) {
  const { system } = desktop;
  const { api } = await desktop.session();
  const { agentCode } = await openSecondBureau(system.apiUrl, system.mailUrl);
  const { companyId } = await addCompany(api, {
    companyName: "Aire Bakery Ltd",
    payeReference2: "AB7001",
  });
  await api.call("POST", "/company-transfers", { companyId, agentCode, clientInstruction: true });
  // The offer is made by the first office, so the tour signs in as the second, where it is
  // incoming.
  return { as: await system.signIn(SECOND_LOGIN) };
}

export const stops: Stop[] = [
  { name: "list", route: "/transfers", prepare: offerCompany },
  {
    name: "detail",
    route: "/transfers",
    prepare: offerCompany,
    act: (app) => app.page.getByText("Aire Bakery Ltd", { exact: true }).click(),
  },
  {
    name: "claim",
    route: "/transfers",
    // Looked up in the tour's language, as the button's label changes with it.
    act: (app, language) => app.button(texts[language]("companyTransfer.claim.title")).click(),
  },
];
