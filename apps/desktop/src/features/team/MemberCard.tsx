/*
 * Shows one team member as a card with presence, company count, contact data and recent activity.
 * It changes nothing itself: the footer button and the menu items report the chosen action through
 * onAction, and the parent decides what to open.
 */
import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Menu, MenuItem } from "@quorvex/ui/Menu";
import { ArrowLeftRight, History, KeyRound, UserMinus } from "lucide-react";
import { PersonAvatar } from "../../shared/components/PersonAvatar.tsx";
import { formatDateTime } from "../../shared/formats/dates.ts";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { usePresence } from "../../shared/presence/presence.ts";
import { presenceLabel } from "../../shared/presence/presenceLabel.ts";
import { type Member, memberName } from "./team.ts";
import { texts } from "./texts.ts";

/**
 * MyTeam stores this value next to the member and picks the dialog by it, so a new action needs
 * both a control here and a branch there.
 */
export type MemberAction = "timeline" | "move" | "password" | "remove";

export function MemberCard({
  member,
  onAction,
}: {
  member: Member;
  /**
   * Called with the action alone; the parent already knows which member the card stands for and
   * adds it.
   */
  onAction: (action: MemberAction) => void;
}) {
  const t = useT(texts);
  const name = memberName(member);
  // Presence comes from a shared map keyed by member id, not from the member record, so it can
  // change without the team list being fetched again.
  const presence = presenceLabel(usePresence().people[member._id], t);
  // companyCount drives the badge and the move item, which is disabled at 0 because there would be
  // nothing to hand over. companies is read only for its first entry, whose name gets a badge;
  // with an empty list that badge is left out.
  const { employee, companies, companyCount } = member;
  // The phone falls back from phone to mobilePhone to NO_VALUE. The chain uses || so that an empty
  // string is skipped like a missing number.
  return (
    <Card
      footer={
        <Button size="sm" icon={History} onClick={() => onAction("timeline")}>
          {t("myTeam.activity")}
        </Button>
      }
    >
      <div className="flex items-center gap-3">
        <PersonAvatar id={member._id} name={name} size="lg" />
        <div className="min-w-0 flex-1">
          <h2 className="truncate font-semibold">{name}</h2>
          <p className="truncate text-sm text-muted">{t("myTeam.role")}</p>
          <p className="truncate text-xs text-muted">{presence}</p>
        </div>
        <Menu label={t("myTeam.actions", { name })}>
          <MenuItem
            icon={ArrowLeftRight}
            disabled={companyCount === 0}
            onClick={() => onAction("move")}
          >
            {t("myTeam.move")}
          </MenuItem>
          <MenuItem icon={KeyRound} onClick={() => onAction("password")}>
            {t("myTeam.password")}
          </MenuItem>
          <MenuItem icon={UserMinus} danger onClick={() => onAction("remove")}>
            {t("myTeam.remove")}
          </MenuItem>
        </Menu>
      </div>
      <div className="flex flex-wrap gap-1.5">
        {member.status === "inactive" && <Badge tone="danger">{t("myTeam.inactive")}</Badge>}
        <Badge tone={companyCount > 0 ? "info" : "warning"}>
          {t("myTeam.companyCount", { count: companyCount })}
        </Badge>
        {companies[0] && <Badge>{companies[0].companyName}</Badge>}
      </div>
      <DescriptionList
        items={[
          { label: t("myTeam.email"), value: member.email },
          { label: t("myTeam.phone"), value: employee?.phone || employee?.mobilePhone || NO_VALUE },
          { label: t("myTeam.payrolls"), value: member.payrollCount },
          { label: t("myTeam.lastActivity"), value: formatDateTime(member.lastActivityAt) },
        ]}
      />
    </Card>
  );
}
