/*
 * Confirms the removal of a member and lets the user choose what becomes of that member's
 * companies: release them or hand them all to one other member. The choice is a single radio value
 * that decides the form of the removeTeam argument. After success SuccessView replaces the form
 * while the list is fetched again.
 */
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { UserMinus } from "lucide-react";
import { useState } from "react";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { fetchTeams, removeTeam, selectTeams } from "../../shared/state/slices/teams.ts";
import { SuccessView } from "./SuccessView.tsx";
import { type Member, memberName } from "./team.ts";
import { texts } from "./texts.ts";

/**
 * Shares the radio group's value space with member ids, so it must never equal one.
 */
const RELEASE = "release";

export function RemoveTeamModal({ member, onClose }: { member: Member; onClose: () => void }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  // The member being removed cannot be the one who takes over.
  const others = useAppSelector(selectTeams).filter(({ _id }) => _id !== member._id);
  // Starts as release. The radio group is hidden for a member without companies, so this default
  // is then what gets sent.
  const [heir, setHeir] = useState<string>(RELEASE);
  const [isDone, setDone] = useState(false);
  const remove = useAction(async () => {
    // Releasing sends the bare id; a handover sends an object that also names the receiver in
    // transferTo. A refusal throws here and leaves the form open.
    await dispatch(
      removeTeam(heir === RELEASE ? member._id : { memberId: member._id, transferTo: heir }),
    ).unwrap();
    setDone(true);
    // Not awaited, since the success view does not depend on the new list: it works from its title
    // and onClose alone.
    void dispatch(fetchTeams());
  });
  if (isDone) return <SuccessView title={t("removeTeamModal.done")} onClose={onClose} />;
  const options = [
    { value: RELEASE, label: t("removeTeamModal.release") },
    ...others.map((other) => ({
      value: other._id,
      label: t("removeTeamModal.handTo", { name: memberName(other) }),
    })),
  ];
  return (
    <Dialog
      size="sm"
      icon={UserMinus}
      tone="danger"
      title={t("removeTeamModal.title", { name: memberName(member) })}
      description={t("removeTeamModal.text")}
      onClose={onClose}
      isChanged="never"
      onSubmit={remove.attempt}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="danger">
            {t("myTeam.remove")}
          </Button>
        </>
      }
    >
      {member.companyCount > 0 && (
        <RadioGroup
          label={t("myTeam.companyCount", { count: member.companyCount })}
          value={heir}
          onChange={setHeir}
          options={options}
        />
      )}
    </Dialog>
  );
}
