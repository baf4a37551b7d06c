import type {
  CompanyPhoneAccess,
  InvitedContact,
  LinkedContact,
} from "@quorvex/contracts/phoneAccess";
import { Badge } from "@quorvex/ui/Badge";
import { Button, IconButton } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { toast } from "@quorvex/ui/toast.ts";
import { Trash2, UserPlus, Users } from "lucide-react";
import { useState } from "react";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { mobileAccessAPI } from "../../../shared/api/services/phone.ts";
import { formatExactTime } from "../../../shared/formats/dates.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { InviteContactModal } from "./InviteContactModal.tsx";

const TONES = {
  active: "success",
  invited: "info",
  pending_admin: "warning",
  suspended: "danger",
  revoked: "neutral",
} as const;

type Contact = LinkedContact | InvitedContact;

const idOf = (contact: Contact) => ("linkId" in contact ? contact.linkId : contact.inviteId);

const REMOVAL = {
  title: "mobileAccess.contact.removeTitle",
  text: "mobileAccess.contact.removeText",
  button: "common.remove",
  done: "mobileAccess.removed",
  failed: "mobileAccess.removeError",
} as const;
const TAKING_BACK = {
  title: "mobileAccess.contact.takeBackTitle",
  text: "mobileAccess.contact.takeBackText",
  button: "mobileAccess.contact.takeBackButton",
  done: "mobileAccess.takenBack",
  failed: "mobileAccess.takeBackError",
} as const;
const textsOf = (contact: Contact) => (contact.status === "invited" ? TAKING_BACK : REMOVAL);

type Props = {
  companyId: string;
  access: CompanyPhoneAccess;
  isOwner: boolean;
  onChanged: () => void;
};

export function ContactsCard({
  companyId,
  access: { contacts, settings },
  isOwner,
  onChanged,
}: Props) {
  const t = useT(texts);
  const [isInviting, setInviting] = useState(false);
  const [removing, setRemoving] = useState<Contact>();
  const question = removing && textsOf(removing);
  function showChange(): void {
    setRemoving(undefined);
    onChanged();
  }
  const remove = useAction(
    async (contact: Contact) => {
      await mobileAccessAPI.deleteLink(idOf(contact));
      toast.success(t(textsOf(contact).done));
      showChange();
    },
    {
      onError(failure) {
        toast.error(serverErrorText(failure, t, question && t(question.failed)));
        // The list is out of date: the invitation has been accepted, or somebody else was faster.
        if (failure.statusCode === 404 || failure.statusCode === 409) showChange();
      },
    },
  );
  const invite = isOwner && (
    <Button
      size="sm"
      icon={UserPlus}
      disabled={!settings.employerApp}
      onClick={() => setInviting(true)}
    >
      {t("mobileAccess.contact.inviteTitle")}
    </Button>
  );

  return (
    <Card flush title={t("mobileAccess.contact.title")} actions={invite}>
      {contacts.length === 0 && (
        <EmptyState
          compact
          icon={Users}
          title={t("mobileAccess.contact.none")}
          description={
            isOwner && !settings.employerApp ? t("mobileAccess.contact.appOff") : undefined
          }
        />
      )}
      <ul className="divide-y empty:hidden">
        {contacts.map((contact) => (
          <li key={idOf(contact)} className="flex items-center gap-2 px-5 py-2.5">
            <div className="min-w-0 flex-1">
              <p className="truncate font-medium">{contact.email}</p>
              <p className="text-xs text-muted">
                {[
                  t(`mobileAccess.role.${contact.role}`),
                  contact.permissions
                    ?.map((key) => t(`mobileAccess.permissions.${key}`))
                    .join(", "),
                ]
                  .filter(Boolean)
                  .join(": ")}
              </p>
              {contact.status === "invited" && (
                <p className="text-xs text-muted">
                  {t("mobileAccess.contact.sent", { time: formatExactTime(contact.sentAt) })}
                </p>
              )}
            </div>
            <Badge tone={TONES[contact.status]}>{t(`mobileAccess.status.${contact.status}`)}</Badge>
            {isOwner && (
              <IconButton
                icon={Trash2}
                size="sm"
                variant="ghost"
                label={
                  contact.status === "invited"
                    ? t("mobileAccess.contact.takeBack", {
                        email: contact.email,
                        time: formatExactTime(contact.sentAt),
                      })
                    : t("mobileAccess.contact.remove", { email: contact.email })
                }
                onClick={() => setRemoving(contact)}
              />
            )}
          </li>
        ))}
      </ul>
      {isInviting && (
        <InviteContactModal
          companyId={companyId}
          onInvited={onChanged}
          onClose={() => setInviting(false)}
        />
      )}
      {removing && question && (
        <ConfirmDialog
          danger
          title={t(question.title)}
          message={t(question.text, { email: removing.email })}
          confirmLabel={t(question.button)}
          onConfirm={() => remove.attempt(removing)}
          onClose={() => setRemoving(undefined)}
        />
      )}
    </Card>
  );
}
