import type { LinkKind } from "@quorvex/contracts/phoneAccess";
import { BrandScreen } from "../../components/BrandScreen";
import { ListItem } from "../../components/ListItem";
import { useMe } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { isWaiting } from "../../lib/activeLink";
import { resetTo } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { setStartRole } from "../../session/role";

function startAs(role: LinkKind): void {
  setStartRole(role);
  resetTo(PATHS[role]);
}

/** Asked once of a person who has both roles. */
export function ChooseStartScreen() {
  const t = useT();
  const { companies = [], links = [] } = useMe().data ?? {};
  const employerRoles = companies.flatMap(
    ({ roles }) => roles.find(({ kind }) => kind === "employer") ?? [],
  );
  const count = employerRoles.length;
  const isOwner = employerRoles.some((entry) => entry.role !== "viewer");
  const role = t(isOwner ? "profile.owner" : "profile.viewer");
  const linked =
    count > 0 ? t("profile.myCompaniesSub", { count, role }) : t("profile.myCompaniesSubEmpty");
  const isVerified = links.some((link) => link.kind === "employer" && !isWaiting(link));
  return (
    <BrandScreen title={t("profile.whereToStart")} subtitle={t("profile.whereToStartSub")}>
      <ListItem
        chevron
        leadingIcon="receipt"
        tone="green"
        title={t("profile.myPay")}
        subtitle={t("profile.myPaySub")}
        onPress={() => startAs("employee")}
      />
      <ListItem
        chevron
        leadingIcon="building"
        title={t("profile.myCompanies")}
        subtitle={isVerified ? linked : t("auth.resultPendingTitle")}
        onPress={() => startAs("employer")}
      />
    </BrandScreen>
  );
}
