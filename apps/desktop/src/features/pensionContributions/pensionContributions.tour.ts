import type { Stop } from "../../../test/stop.ts";

const route = "/pension-contributions/:companyId";

export const stops: Stop[] = [
  { name: "list", route },
  {
    name: "empty",
    route,
    prepare: async (desktop) => ({ params: { companyId: (await desktop.demo()).ownCompanyId } }),
  },
];
