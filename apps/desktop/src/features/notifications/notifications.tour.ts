import type { Desktop } from "../../../test/desktop.ts";
import { addTeamClient, requestRemoval } from "../../../test/removalRequest.ts";
import type { Stop } from "../../../test/stop.ts";

async function addRemovalRequest(desktop: Desktop): Promise<void> {
  const { client, member } = await addTeamClient(desktop);
  await requestRemoval(client, member, 77, "Liam Frost");
}

const act: Stop["act"] = (app) => app.button(/^(Notifications|Bildirimler)/u).click();

export const stops: Stop[] = [
  { name: "drawer", route: "/modules", prepare: addRemovalRequest, act },
  { name: "empty", route: "/modules", as: "employer", act },
];
