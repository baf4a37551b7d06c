import type { CompanyPhoneAccess, LinkedContact } from "@quorvex/contracts/phoneAccess";
import { Badge } from "@quorvex/ui/Badge";
import { Button, IconButton } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { toast } from "@quorvex/ui/toast.ts";
import { Trash2, UserPlus, Users } from "lucide-react";
import { useState } from "react";
import { mobileAccessAPI } from "../../../shared/api/services/phone.ts";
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
  const [removing, setRemoving] = useState<LinkedContact>();
  const remove = useAction(
    async (linkId: string) => {
      await mobileAccessAPI.deleteLink(linkId);
      toast.success(t("mobileAccess.removed"));
      setRemoving(undefined);
      onChanged();
    },
    { fallback: t("mobileAccess.removeError") },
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
          <li
            key={"linkId" in contact ? contact.linkId : contact.inviteId}
            className="flex items-center gap-2 px-5 py-2.5"
          >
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
            </div>
            <Badge tone={TONES[contact.status]}>{t(`mobileAccess.status.${contact.status}`)}</Badge>
            {isOwner && "linkId" in contact && (
              <IconButton
                icon={Trash2}
                size="sm"
                variant="ghost"
                label={t("mobileAccess.contact.remove", { email: contact.email })}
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
      {removing && (
        <ConfirmDialog
          danger
          title={t("mobileAccess.contact.removeTitle")}
          message={t("mobileAccess.contact.removeText", { email: removing.email })}
          confirmLabel={t("common.remove")}
          onConfirm={() => remove.attempt(removing.linkId)}
          onClose={() => setRemoving(undefined)}
        />
      )}
    </Card>
  );
}
