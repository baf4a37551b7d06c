/*
 * Describes the settings page with nothing prepared and with two settings saved through the API,
 * one a boolean with a description, the other an object without one.
 */
import type { Stop } from "../../../test/stop.ts";

export const stops: Stop[] = [
  { name: "empty", route: "/settings" },
  {
    name: "list",
    route: "/settings",
    async prepare({ admins }) {
      await admins.call("PUT", "/settings/maintenanceMode", {
        value: false,
        description: "Set while a release is under way.",
      });
      await admins.call("PUT", "/settings/supportHours", { value: { from: 9, to: 17 } });
    },
  },
];
