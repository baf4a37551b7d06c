import { getHome } from "../../api/employer";
import { useEmployer } from "../../hooks/useActiveLink";
import { useLinkQuery } from "../../hooks/useQuery";
import { useT } from "../../i18n/language";
import { HomeFrame } from "../shell/HomeFrame";

/** W-01. */
export function EmployerHome() {
  const t = useT();
  const active = useEmployer();
  const { linkId, role } = active;
  const home = useLinkQuery(linkId, `er:${linkId}:home`, getHome);
  return (
    <HomeFrame
      home="employer"
      active={active}
      greeting={t("common.home")}
      roleChip={role ? t(`profile.${role}`) : undefined}
      onRefresh={home.refetch}
    />
  );
}
