/** Who sees a document or a file in the phone app. */
import type { ClientVisibility } from "@quorvex/contracts/sharing";
import { Badge } from "@quorvex/ui/Badge";
import { MenuGroup, MenuItem } from "@quorvex/ui/Menu";
import { Building2, Lock, Smartphone, User } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/**
 * Undefined marks count as shown to nobody.
 */
type Marks = { marks: ClientVisibility | undefined };

type ItemsProps = Marks & {
  /** Gets only the field that changes. */
  onChange: (change: Partial<ClientVisibility>) => unknown;
  /** Also offers to limit the employer's side to the company's owners. */
  withScope?: boolean;
};

/** For use inside a `Menu`. */
export function PhoneMarkItems({ marks, onChange, withScope }: ItemsProps) {
  const t = useT(texts);
  // Missing marks read as false, so the first click on the employee entry sends { employee: true
  // }. Each entry sends its own field alone, and the caller has to merge it with the rest.
  const { employee = false, employer = false, employerScope } = marks ?? {};
  // Any scope but "owner", a missing one included, counts as open to all, so the first click on
  // the scope entry sends "owner". That entry appears only while the employer's side is on;
  // switching that side off sends no scope.
  const ownersOnly = employerScope === "owner";
  return (
    <MenuGroup label={t("phoneMarks.title")}>
      <MenuItem icon={User} checked={employee} onClick={() => onChange({ employee: !employee })}>
        {t("phoneMarks.employee")}
      </MenuItem>
      <MenuItem
        icon={Building2}
        checked={employer}
        onClick={() => onChange({ employer: !employer })}
      >
        {t("phoneMarks.employer")}
      </MenuItem>
      {withScope && employer && (
        <MenuItem
          icon={Lock}
          checked={ownersOnly}
          onClick={() => onChange({ employerScope: ownersOnly ? "all" : "owner" })}
        >
          {t("phoneMarks.ownersOnly")}
        </MenuItem>
      )}
    </MenuGroup>
  );
}

/**
 * Sums up the marks in one badge, and renders nothing when neither side can see the item.
 */
export function PhoneMarkBadge({ marks }: Marks) {
  const t = useT(texts);
  // Marks with `employee` on and `employer` limited to "owner" give two texts, joined by a comma
  // below. Sides that are off leave undefined or false here, which the filter removes.
  const viewers = [
    marks?.employee && t("phoneMarks.shownTo.employee"),
    marks?.employer && t(`phoneMarks.shownTo.${marks.employerScope === "owner" ? "owner" : "all"}`),
  ].filter(Boolean);
  if (viewers.length === 0) return null;
  return (
    <span title={t("phoneMarks.shownInApp")} className="inline-flex shrink-0">
      <Badge tone="info" icon={Smartphone}>
        {viewers.join(", ")}
      </Badge>
    </span>
  );
}
