import type { teamApi } from "@quorvex/contracts/api/team";
import { forOwners } from "./ownersOnly.ts";
import { teamRows } from "./teamList.ts";

export const getTeamList = forOwners<typeof teamApi.list>(
  "getTeamList",
  async (_req, res, owner) => {
    const data = await teamRows(owner._id);
    return res.json({ success: true, data });
  },
  "Bu listeye erişim yetkiniz yok",
);
