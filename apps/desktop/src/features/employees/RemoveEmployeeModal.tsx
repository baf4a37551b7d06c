/*
 * Asks for an optional reason and then deletes an employee, or sends a request for it when the
 * user is a team member. The user's type chooses the wording before the call, but the code in the
 * server's answer decides what is reported afterwards. An employee already known to HMRC gets a
 * warning, and the request then carries a confirmation of that.
 */
import type { RemoveBlock } from "@quorvex/contracts/api/employees";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { Trash2 } from "lucide-react";
import { useState } from "react";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { NO_VALUE } from "../../shared/formats/money.ts";
import { fullName, type Named } from "../../shared/formats/names.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { pickServerMessage } from "../../shared/i18n/serverMessage.ts";
import { useUser } from "../../shared/session/useSession.ts";
import { texts } from "./texts.ts";

interface Props {
  employee: Named & { _id: string; payrollId?: string; removeBlock: RemoveBlock | null };
  /** A team member's removal is only a request to the account owner. */
  onDone: (outcome: "removed" | "requested") => void;
  onClose: () => void;
}

/**
 * The input enforces this on the text as typed, before the spaces around it are trimmed.
 */
const LONGEST_REASON = 300;

export function RemoveEmployeeModal({ employee, onDone, onClose }: Props) {
  const t = useT(texts);
  // Sets titles, message and button text only. The same call is made for both kinds of user.
  const isRequest = useUser()?.type === "team";
  // Other values of `removeBlock` are not treated here: they give neither the banner nor the
  // confirmation.
  const isKnownToHmrc = employee.removeBlock === "EMPLOYEE_DELETE_HMRC_KNOWN";
  const [reason, setReason] = useState("");

  const remove = useAction(
    async () => {
      // Both options are left undefined when they have nothing to say. A reason of three spaces
      // trims to an empty string and so counts as none, and the confirmation is sent as `true` or
      // not at all.
      const answer = await employeesAPI.delete(employee._id, {
        reason: reason.trim() || undefined,
        confirmHmrcKnown: isKnownToHmrc || undefined,
      });
      const requested = answer.code === "EMPLOYEE_DELETE_REQUESTED";
      // For a request, the server's own message in the user's language comes first, and the local
      // text stands in when that is empty.
      toast.success(
        requested
          ? pickServerMessage(answer, t.language) || t("employees.remove.requestSent")
          : t("employees.remove.success"),
      );
      // The dialog closes before the outcome is reported, so `onDone` must not count on it still
      // being open.
      onClose();
      onDone(requested ? "requested" : "removed");
    },
    { fallback: t("employees.remove.error") },
  );

  // A missing name or payroll ID is replaced by `NO_VALUE`, so the message has no gap in it. The
  // reason is locked while the removal is pending.
  return (
    <Dialog
      size="sm"
      icon={Trash2}
      tone="danger"
      title={t(isRequest ? "employees.remove.requestTitle" : "employees.remove.title")}
      description={t(isRequest ? "employees.remove.requestMessage" : "employees.remove.message", {
        name: fullName(employee) || NO_VALUE,
        payrollId: employee.payrollId || NO_VALUE,
      })}
      onClose={onClose}
      isChanged="never"
      onSubmit={remove.attempt}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="danger">
            {t(isRequest ? "employees.remove.requestConfirm" : "employees.remove.confirm")}
          </Button>
        </>
      }
    >
      {isKnownToHmrc && <Banner tone="warning">{t("employees.remove.hmrcKnown")}</Banner>}
      <TextInput
        label={`${t("employees.remove.reasonLabel")} (${t("common.optional")})`}
        placeholder={t("employees.remove.reasonPlaceholder")}
        maxLength={LONGEST_REASON}
        disabled={remove.pending}
        value={reason}
        onChange={setReason}
      />
    </Dialog>
  );
}
