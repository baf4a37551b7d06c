/*
 * Asks for confirmation and then revokes the public links of one payslip, document or other shared
 * item. Submitting calls the API, reports in a toast how many links were revoked, and closes the
 * dialog. A failure appears inside the dialog, which stays open so that the user can try again.
 */
import type { PublicLinkKind } from "@quorvex/contracts/publicLink";
import { Button } from "@quorvex/ui/Button";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { FormError } from "@quorvex/ui/Form";
import { toast } from "@quorvex/ui/toast.ts";
import { Unlink } from "lucide-react";
import { publicLinksAPI } from "../../shared/api/services/documents.ts";
import { payrollAPI } from "../../shared/api/services/payroll.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { linkFailureText } from "./linkErrors.ts";
import { texts } from "./texts.ts";

/** For "p45" and "p60", `id` is the employee's. */
type Props = { kind: PublicLinkKind; id: string; title: string; onClose: () => void };

export function RevokeLinksModal({ kind, id, title, onClose }: Props) {
  const t = useT(texts);
  const revoke = useAction(
    async () => {
      // Payslips have a service call of their own; the other kinds share one that takes the kind
      // along with the id.
      const { revoked: count } = await (kind === "payslip"
        ? payrollAPI.revokeShareLink(id, {})
        : publicLinksAPI.revoke(kind, id));
      // Zero is a success too: there was no link to revoke, and the toast says so instead of
      // giving a count.
      toast.success(
        count > 0 ? t("linkProtection.revokeDone", { count }) : t("linkProtection.revokeNone"),
      );
      // Reached only when the request has succeeded, because a rejected call leaves the function
      // before this line.
      onClose();
    },
    { onError: "inline" },
  );
  return (
    <Dialog
      size="sm"
      icon={Unlink}
      tone="danger"
      title={t("linkProtection.revokeTitle")}
      description={title}
      onClose={onClose}
      isChanged="never"
      onSubmit={revoke.attempt}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="danger">
            {t("linkProtection.revokeConfirm")}
          </Button>
        </>
      }
    >
      <FormError>
        {revoke.error && linkFailureText(revoke.error, t, t("linkProtection.revokeFailed"))}
      </FormError>
      <p>{t("linkProtection.revokeText")}</p>
    </Dialog>
  );
}
