import type { ContactCandidate } from "@quorvex/contracts/phoneAccess";
import { Button } from "@quorvex/ui/Button";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { Dialog, DialogCancel } from "@quorvex/ui/Dialog";
import { TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { useState } from "react";
import { mobileAccessAPI } from "../../../shared/api/services/phone.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";

const LOOKS_LIKE_EMAIL = /.@.+\../u;

type Props = { companyId: string; onInvited: () => void; onClose: () => void };

/** Asks for the address and then, if the person has other companies, which of them to include. */
export function InviteContactModal({ companyId, onInvited, onClose }: Props) {
  const t = useT(texts);
  const [typed, setTyped] = useState("");
  const [related, setRelated] = useState<ContactCandidate[]>([]);
  const [included, setIncluded] = useState<string[]>([]);
  const isChanged = useIsChanged([typed, included]);
  const email = typed.trim();
  const isChoosing = related.length > 0;
  const canSend = LOOKS_LIKE_EMAIL.test(email);

  async function sendInvite(includeCompanyIds: string[]) {
    await mobileAccessAPI.inviteContact(companyId, { email, role: "owner", includeCompanyIds });
    toast.success(t("mobileAccess.invite.sent"));
    onInvited();
    onClose();
  }
  async function onInviteSubmit() {
    // A failed lookup must not stop the invitation for this company.
    const found = await mobileAccessAPI.relatedContacts(companyId, { email }).then(
      ({ data }) => data.items,
      () => [],
    );
    if (found.length > 0) setRelated(found);
    else await sendInvite([]);
  }
  const send = useAction(() => (isChoosing ? sendInvite(included) : onInviteSubmit()), {
    fallback: t("mobileAccess.invite.error"),
  });

  return (
    <Dialog
      size="sm"
      title={t(isChoosing ? "mobileAccess.related.title" : "mobileAccess.contact.inviteTitle")}
      description={isChoosing && t("mobileAccess.related.text", { email })}
      step={related.length}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={() => canSend && send.attempt()}
      footer={
        <>
          <DialogCancel />
          <Button type="submit" variant="primary" disabled={!canSend}>
            {t("mobileAccess.contact.send")}
          </Button>
        </>
      }
    >
      {!isChoosing && (
        <TextInput
          label={t("mobileAccess.contact.ownerEmail")}
          hint={t("mobileAccess.contact.verifyNote")}
          inputMode="email"
          readOnly={send.pending}
          value={typed}
          onChange={setTyped}
        />
      )}
      {related.map(({ companyId: id, companyName, selectable, reason }) => (
        <Checkbox
          key={id}
          label={companyName}
          hint={reason && t(`mobileAccess.related.${reason}`)}
          disabled={!selectable}
          checked={included.includes(id)}
          onChange={(ticked) =>
            setIncluded(ticked ? [...included, id] : included.filter((other) => other !== id))
          }
        />
      ))}
    </Dialog>
  );
}
