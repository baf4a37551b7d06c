import type { InvitedPerson } from "@quorvex/contracts/api/mobile/employerViews";
import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { takeBackInvitation } from "../../api/employer";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { ListItem } from "../../components/ListItem";
import { RowAction } from "../../components/RowAction";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { formatExactTime } from "../../lib/format";
import { invalidate } from "../../lib/queryCache";
import { contactsKey } from "./contacts";

interface InvitedPeopleProps {
  linkId: string;
  invited: InvitedPerson[];
  mayChange: boolean;
}

/** The open invitations. An Owner can take back those of Viewers. */
export function InvitedPeople({ linkId, invited, mayChange }: InvitedPeopleProps) {
  const t = useT();
  const [asking, setAsking] = useState<{ isOpen: boolean; inviteId: string }>();
  const writer = useWrite();
  const close = (): void => setAsking(asking && { ...asking, isOpen: false });
  const isAccepted = errorOf(writer.failure).code === "MOBILE_INVITE_ACCEPTED";
  const reload = (): void => invalidate(contactsKey(linkId));

  function ask(inviteId: string): void {
    writer.clearFailure();
    setAsking({ isOpen: true, inviteId });
  }

  const takeBack = (): void =>
    writer.run({
      send: () => takeBackInvitation(linkId, asking?.inviteId ?? ""),
      onDone() {
        close();
        reload();
      },
      onFailed: reload,
    });

  return (
    <>
      {invited.map(({ inviteId, email, role, sentAt }) => {
        const time = sentAt === undefined ? null : formatExactTime(sentAt);
        return (
          <ListItem
            wrapTitle
            wrapSubtitle
            key={inviteId}
            leadingIcon="mail"
            tone="muted"
            title={t("employer.invitationSent", { email })}
            subtitle={[t(`employer.${role}`), time].filter(Boolean).join(" · ")}
            action={
              mayChange &&
              role === "viewer" &&
              time !== null && (
                <RowAction
                  label={t("employer.takeBack")}
                  accessibleName={t("employer.takeBackOf", { email, time })}
                  onPress={() => ask(inviteId)}
                />
              )
            }
          />
        );
      })}
      <ConfirmSheet
        destructive
        visible={asking?.isOpen ?? false}
        title={t("employer.takeBackTitle")}
        body={t("employer.takeBackBody")}
        confirmLabel={t("employer.takeBack")}
        error={isAccepted ? t("employer.inviteAccepted") : writer.text()}
        busy={writer.isBusy || isAccepted}
        onConfirm={takeBack}
        onClose={close}
      />
    </>
  );
}
