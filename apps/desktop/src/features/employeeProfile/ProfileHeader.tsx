/*
 * Draws the top of an employee's profile: name, badges, the way back to the company's employee
 * list and the buttons that open the dialogs. One `dialog` state names the open dialog, so two
 * can't be open together. What is offered depends on the employee's status, on `offeredActions`
 * and on whether a statutory matter is still going on. Finished dialogs hand their result back
 * through `patch` or `reload`; a completed removal goes to the list instead.
 */
import { Button } from "@quorvex/ui/Button";
import { Menu, MenuItem } from "@quorvex/ui/Menu";
import { PageHeader } from "@quorvex/ui/Page";
import { Avatar } from "@quorvex/ui/Avatar";
import { useState } from "react";
import { useNavigate } from "react-router";
import { fullName } from "../../shared/formats/names.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useUser } from "../../shared/session/useSession.ts";
import { texts } from "./texts.ts";
import type { Profile, SectionProps } from "./profile.ts";
import { BriefcaseBusiness, HeartPulse, Pencil, Trash2 } from "lucide-react";
import { DirectorEditModal } from "../employeeForms/DirectorEditModal.tsx";
import { EditEmployeeModal } from "../employeeForms/EditEmployeeModal.tsx";
import { offeredActions } from "../employees/employeeList.ts";
import { RemoveEmployeeModal } from "../employees/RemoveEmployeeModal.tsx";
import { StandingBadges } from "../employees/StandingBadges.tsx";
import { StatutoryMenu } from "./statutory/StatutoryMenu.tsx";
import { isGoingOn, MENU_ORDER } from "./statutory/statutoryState.ts";

interface Props extends Pick<SectionProps, "patch"> {
  profile: Profile;
  reload: () => void;
}

export function ProfileHeader({ profile: { employee, company, payrolls }, patch, reload }: Props) {
  const t = useT(texts);
  const navigate = useNavigate();
  const isMember = useUser()?.type === "team";
  const [dialog, setDialog] = useState<"edit" | "statutory" | "director" | "remove">();
  // `lastPeriod` is filled with the number of payrolls, so an employee with three payrolls is
  // judged with `lastPeriod` 3 and one without payrolls with 0.
  const offered = offeredActions({ ...employee, lastPeriod: payrolls.length });
  // Either sign is enough. The title must be exactly "Director": a "Sales Director" counts only
  // when a director code is stored.
  const isDirector = employee.jobTitle === "Director" || Boolean(employee.director?.code);
  // Matters only for an employee who isn't active: the statutory button stays for them as long as
  // at least one kind in `MENU_ORDER` is going on.
  const goesOn = MENU_ORDER.some((kind) => isGoingOn(employee, kind));
  const toList = () => void navigate(`/employees/${company._id}`);
  const close = () => setDialog(undefined);

  // The edit and director dialogs get this as their only callback, so the profile is reloaded
  // however they report being closed. The statutory menu has a plain `close` as well, and reloads
  // only through `onEnded`.
  function closeAndReload() {
    close();
    reload();
  }

  const statutory = (
    <Button icon={HeartPulse} onClick={() => setDialog("statutory")}>
      {t("employeeProfile.statutorySettings.title")}
    </Button>
  );
  const edit = (
    <Button variant="primary" icon={Pencil} onClick={() => setDialog("edit")}>
      {t("common.edit")}
    </Button>
  );
  // The outer condition repeats those of the two items, so that no empty menu is drawn when
  // neither applies.
  const actions = (
    <>
      {(isDirector || offered.remove) && (
        <Menu label={t("employeeProfile.header.more")}>
          {isDirector && (
            <MenuItem icon={BriefcaseBusiness} onClick={() => setDialog("director")}>
              {t("employeeProfile.header.director")}
            </MenuItem>
          )}
          {offered.remove && (
            <MenuItem danger icon={Trash2} onClick={() => setDialog("remove")}>
              {t(
                isMember
                  ? "employeeProfile.header.requestRemoval"
                  : "employeeProfile.header.remove",
              )}
            </MenuItem>
          )}
        </Menu>
      )}
      {statutory}
      {edit}
    </>
  );
  // Shown for every status other than "active". There is no menu here, so the director and removal
  // dialogs can't be opened from it.
  const actionsOfLeaver = (
    <>
      {goesOn && statutory}
      {offered.edit && edit}
    </>
  );

  // After "removed" the page moves to the list, as the employee shown here is gone; with another
  // outcome the profile stays and is reloaded. `onDone` leaves `dialog` as it is, and only
  // `onClose` clears it.
  return (
    <>
      <PageHeader
        title={fullName(employee)}
        description={[employee.jobTitle, company.companyName].filter(Boolean).join(" · ")}
        leading={<Avatar name={fullName(employee)} size="lg" />}
        meta={<StandingBadges employee={employee} />}
        back={{ label: t("employeeProfile.header.backToEmployees"), onClick: toList }}
        actions={employee.status === "active" ? actions : actionsOfLeaver}
      />
      {dialog === "edit" && <EditEmployeeModal employeeData={employee} onClose={closeAndReload} />}
      {dialog === "director" && (
        <DirectorEditModal type="employee" id={employee._id} onClose={closeAndReload} />
      )}
      {dialog === "statutory" && (
        <StatutoryMenu
          employee={employee}
          payrolls={payrolls}
          patch={patch}
          onEnded={closeAndReload}
          onClose={close}
        />
      )}
      {dialog === "remove" && (
        <RemoveEmployeeModal
          employee={employee}
          onDone={(outcome) => (outcome === "removed" ? toList() : reload())}
          onClose={close}
        />
      )}
    </>
  );
}
