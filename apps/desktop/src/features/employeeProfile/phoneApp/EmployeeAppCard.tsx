import { Badge } from "@quorvex/ui/Badge";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DataView } from "@quorvex/ui/DataView";
import { ConfirmDialog } from "@quorvex/ui/ConfirmDialog";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import { buttonClass } from "@quorvex/ui/styles.ts";
import { toast } from "@quorvex/ui/toast.ts";
import type { Tone } from "@quorvex/ui/tone.ts";
import { useState } from "react";
import { Link } from "react-router";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { mobileAccessAPI } from "../../../shared/api/services/phone.ts";
import { formatInstantDate } from "../../../shared/formats/dates.ts";
import { fullName } from "../../../shared/formats/names.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import type { ProfileEmployee } from "../profile.ts";
import { texts, type T } from "../texts.ts";
import type { EmployeePhoneAccess } from "@quorvex/contracts/phoneAccess";
import { Mail, Printer } from "lucide-react";
import { RelatedRecordsDialog } from "./RelatedRecordsDialog.tsx";
import { useInvitations } from "./useInvitations.ts";

function stateOf(
  { enabled, link, invite }: EmployeePhoneAccess,
  t: T,
): { tone: Tone; badge: string; text: string } {
  if (link) {
    const isWaiting = link.status === "pending_admin";
    return {
      tone: isWaiting ? "warning" : "success",
      badge: t(isWaiting ? "mobileAccess.state.waiting" : "mobileAccess.state.linked"),
      text: t("mobileAccess.state.linkedText", {
        email: link.email,
        date: formatInstantDate(link.linkedAt),
      }),
    };
  }
  if (enabled && invite) {
    const dates = {
      sent: formatInstantDate(invite.sentAt),
      expires: formatInstantDate(invite.expiresAt),
    };
    return {
      tone: "info",
      badge: t("mobileAccess.state.invited"),
      text: `${t("mobileAccess.state.invitedText", dates)} ${invite.email}`,
    };
  }
  const state = enabled ? "notInvited" : "off";
  return {
    tone: "neutral",
    badge: t(`mobileAccess.state.${state}`),
    text: t(`mobileAccess.state.${state}Text`),
  };
}

export function EmployeeAppCard({ employee }: { employee: ProfileEmployee }) {
  const t = useT(texts);
  const { _id: employeeId, companyId } = employee;
  const name = fullName(employee);
  const access = useLoad(
    async () => (await mobileAccessAPI.getEmployeeAccess(employeeId)).data,
    [employeeId],
  );
  const invitations = useInvitations(employeeId, name, access.reload);
  const { start, related, isBusy } = invitations;
  const [isRemoving, setRemoving] = useState(false);
  const link = access.data?.link;
  const state = access.data && stateOf(access.data, t);

  const remove = useAction(
    async (linkId: string) => {
      await mobileAccessAPI.deleteLink(linkId);
      toast.success(t("mobileAccess.removed"));
      setRemoving(false);
      access.reload();
    },
    { fallback: t("mobileAccess.removeError") },
  );

  return (
    <Card
      className="col-span-full"
      title={t("mobileAccess.title")}
      actions={
        state && (
          <Badge dot tone={state.tone}>
            {state.badge}
          </Badge>
        )
      }
    >
      <DataView
        data={access.data}
        error={serverErrorText(access.error, t)}
        onRetry={access.reload}
        skeleton={<SkeletonRows rows={1} />}
      >
        {({ enabled }) => (
          <div className="flex flex-wrap items-center gap-2">
            <p className="mr-auto text-muted">{state?.text}</p>
            {!enabled && !link && (
              <Link to={`/company-details/${companyId}`} className={buttonClass("secondary")}>
                {t("mobileAccess.openCompany")}
              </Link>
            )}
            {link && <Button onClick={() => setRemoving(true)}>{t("mobileAccess.remove")}</Button>}
            {enabled && !link && (
              <>
                <Button
                  icon={Mail}
                  disabled={isBusy}
                  busy={start.pending}
                  onClick={() => start.run()}
                >
                  {t("mobileAccess.invite.email")}
                </Button>
                <Button
                  icon={Printer}
                  disabled={isBusy}
                  onClick={() => invitations.byLetter.attempt()}
                >
                  {t("mobileAccess.invite.letter")}
                </Button>
              </>
            )}
          </div>
        )}
      </DataView>
      {(related || start.error) && (
        <RelatedRecordsDialog
          items={related}
          error={serverErrorText(start.error, t)}
          onRetry={start.run}
          onInvite={invitations.byEmail.attempt}
          onClose={invitations.closeRelated}
        />
      )}
      {isRemoving && link && (
        <ConfirmDialog
          danger
          title={t("mobileAccess.removeTitle", { name })}
          message={t("mobileAccess.removeText")}
          confirmLabel={t("mobileAccess.remove")}
          onConfirm={() => remove.attempt(link.linkId)}
          onClose={() => setRemoving(false)}
        />
      )}
    </Card>
  );
}
