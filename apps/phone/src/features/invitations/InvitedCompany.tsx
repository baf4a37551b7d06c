import type { InviteItem, LinkKind } from "@quorvex/contracts/phoneAccess";
import { IconTile } from "../../components/IconTile";
import { ListItem } from "../../components/ListItem";
import { useT } from "../../i18n/language";
import { companyInitials } from "../../lib/initials";
import { useTheme } from "../../theme/ThemeProvider";

export function InvitedCompany({ kind, item }: { kind: LinkKind; item: InviteItem }) {
  const { radius } = useTheme();
  const t = useT();
  const employerAccess = item.role === "viewer" ? "auth.viewerAccess" : "auth.ownerAccess";
  return (
    <ListItem
      wrapTitle
      leading={<IconTile text={companyInitials(item.companyName)} radius={radius.cobadge} />}
      title={item.companyName}
      subtitle={t(kind === "employee" ? "auth.employeeAccess" : employerAccess)}
    />
  );
}
