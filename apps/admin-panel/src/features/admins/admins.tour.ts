import type { Panel } from "../../../test/panel.ts";
import type { Stop } from "../../../test/stop.ts";

async function prepare({ admins }: Panel): Promise<void> {
  await Promise.all([admins.loginOf("admin"), admins.loginOf("viewer")]);
}

export const stops: Stop[] = [
  { name: "list", route: "/admins", prepare },
  { name: "new", route: "/admins", act: (tab) => tab.button("New administrator").click() },
  {
    name: "reset",
    route: "/admins",
    async act(tab) {
      await tab.button("Actions for admin@quorvex.example").click();
      await tab.page.getByRole("menuitem", { name: "Reset password" }).click();
    },
  },
];
