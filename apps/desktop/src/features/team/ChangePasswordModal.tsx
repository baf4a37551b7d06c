/*
 * Asks for a new password for one member and sends it through the teams slice. The form holds its
 * state here while PasswordFields draws the inputs and passwordProblem decides whether submitting
 * is possible. After the server accepts, the form gives way to SuccessView, which calls onClose
 * itself after a countdown.
 */
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { KeyRound } from "lucide-react";
import { useState } from "react";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { changeTeamPassword } from "../../shared/state/slices/teams.ts";
import { PasswordFields } from "./PasswordFields.tsx";
import { SuccessView } from "./SuccessView.tsx";
import { type Member, memberName, NO_CREDENTIALS, passwordProblem } from "./team.ts";
import { texts } from "./texts.ts";

export function ChangePasswordModal({ member, onClose }: { member: Member; onClose: () => void }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  // generate is forced to false because PasswordFields gets no canGenerate here: with it true the
  // inputs would be hidden and no checkbox would be there to bring them back.
  const [value, setValue] = useState({ ...NO_CREDENTIALS, generate: false });
  const [isDone, setDone] = useState(false);
  const isChanged = useIsChanged(value);
  const change = useAction(async () => {
    // unwrap turns a rejected action into a thrown error, so setDone is reached only after a
    // successful change.
    await dispatch(
      changeTeamPassword({ memberId: member._id, newPassword: value.password }),
    ).unwrap();
    setDone(true);
  });
  if (isDone) return <SuccessView title={t("changePasswordModal.done")} onClose={onClose} />;
  return (
    <Dialog
      size="sm"
      icon={KeyRound}
      title={t("myTeam.password")}
      description={t("changePasswordModal.text", { name: memberName(member) })}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={change.attempt}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="primary" disabled={passwordProblem(value) !== null}>
            {t("myTeam.password")}
          </Button>
        </>
      }
    >
      <PasswordFields value={value} onChange={setValue} />
    </Dialog>
  );
}
