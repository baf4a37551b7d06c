import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { mobileAccessAPI } from "../../../shared/api/services/phone.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { saveBlob } from "../../../shared/saveBlob.ts";
import { texts } from "../texts.ts";
import type { RelatedEmployee } from "@quorvex/contracts/phoneAccess";

export function useInvitations(employeeId: string, name: string, onInvited: () => void) {
  const t = useT(texts);
  const [related, setRelated] = useState<RelatedEmployee[]>();
  const options = { fallback: t("mobileAccess.invite.error") };

  const byEmail = useAction(async (includeEmployeeIds: string[]) => {
    await mobileAccessAPI.inviteEmployee(employeeId, { channel: "email", includeEmployeeIds });
    toast.success(t("mobileAccess.invite.sent"));
    setRelated(undefined);
    onInvited();
  }, options);

  const start = useAction(
    async () => {
      const { items } = (await mobileAccessAPI.relatedEmployees(employeeId)).data;
      if (items.length > 0) setRelated(items);
      else await byEmail.attempt([]);
    },
    { onError: "inline" },
  );

  const byLetter = useAction(async () => {
    const { letter } = (await mobileAccessAPI.inviteEmployee(employeeId, { channel: "letter" }))
      .data;
    // The invitation exists now, even if its PDF fails.
    onInvited();
    if (!letter?.code || !letter.url) {
      toast.success(t("mobileAccess.invite.sent"));
      return;
    }
    saveBlob(
      await mobileAccessAPI.inviteLetterPdf({ ...letter, name, lang: t.language }),
      "Quorvex-invite.pdf",
    );
    toast.success(t("mobileAccess.invite.letterDownloaded"));
  }, options);

  function closeRelated() {
    setRelated(undefined);
    start.clearError();
  }

  return {
    related,
    closeRelated,
    start,
    byEmail,
    byLetter,
    isBusy: start.pending || byEmail.pending || byLetter.pending,
  };
}
