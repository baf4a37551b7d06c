/*
 * Lets the user choose whose documents are listed: their own, everyone's or one member's. The
 * choice is a single string that the parent holds, and the button's label, its icon and the check
 * marks are all derived from it on each render.
 */
import { Avatar } from "@quorvex/ui/Avatar";
import { Button } from "@quorvex/ui/Button";
import { Menu, MenuGroup, MenuItem } from "@quorvex/ui/Menu";
import { ChevronDown, User, Users } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { badgeLetters, type MemberOption } from "./teamShares.ts";
import { texts } from "./texts.ts";

type Props = {
  /** "me", "all" or a member's id. */
  scope: string;
  members: MemberOption[];
  onChange: (scope: string) => void;
};

export function ScopeMenu({ scope, members, onChange }: Props) {
  const t = useT(texts);
  // For "me" and "all" this normally finds nothing, and the label below does not use it then.
  const memberName = members.find(({ userId }) => userId === scope)?.userName;
  // A scope can hold the id of someone who is not in members, for instance while that list is
  // still empty; the label then falls back to the "former" text instead of staying blank.
  const label =
    scope === "me" || scope === "all"
      ? t(`documentsModule.page.scope.${scope}`)
      : (memberName ?? t("documentsModule.page.scope.former"));
  // The member group is left out when there are no members, so its heading does not stand alone.
  return (
    <Menu
      trigger={
        <Button icon={scope === "all" ? Users : User} iconEnd={ChevronDown}>
          {label}
        </Button>
      }
    >
      <MenuItem icon={User} checked={scope === "me"} onClick={() => onChange("me")}>
        {t("documentsModule.page.scope.me")}
      </MenuItem>
      <MenuItem icon={Users} checked={scope === "all"} onClick={() => onChange("all")}>
        {t("documentsModule.page.scope.all")}
      </MenuItem>
      {members.length > 0 && (
        <MenuGroup label={t("documentsModule.page.scope.members")}>
          {members.map(({ userId, userName }) => (
            <MenuItem key={userId} checked={scope === userId} onClick={() => onChange(userId)}>
              <span className="-ml-1 flex items-center gap-1.5">
                <Avatar size="sm" name={userName} initials={badgeLetters(userName)} />
                {userName}
              </span>
            </MenuItem>
          ))}
        </MenuGroup>
      )}
    </Menu>
  );
}
