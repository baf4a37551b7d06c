import { useState } from "react";
import { logout } from "../../api/auth";
import { AppText } from "../../components/AppText";
import { ConfirmSheet } from "../../components/ConfirmSheet";
import { TextLink } from "../../components/TextLink";
import { useBusy } from "../../hooks/useBusy";
import { useT } from "../../i18n/language";
import { resetTo } from "../../lib/navigation";
import { invitePath } from "../../lib/paths";

/** Whose account the company will join. The phone may be signed in as somebody else than the invited person. */
export function JoiningAccount({ email, token }: { email: string; token: string }) {
  const t = useT();
  const [isAsking, setIsAsking] = useState(false);
  const [isBusy, run] = useBusy();
  async function signOut(): Promise<void> {
    await logout();
    resetTo(invitePath(token));
  }
  return (
    <>
      <AppText>{t("auth.joinsAccount", { email })}</AppText>
      <TextLink
        align="flex-start"
        label={t("auth.notYourAccount")}
        onPress={() => setIsAsking(true)}
      />
      <ConfirmSheet
        destructive
        visible={isAsking}
        onClose={() => setIsAsking(false)}
        title={t("profile.signOutTitle")}
        body={t("profile.signOutBody")}
        confirmLabel={t("auth.signOut")}
        busy={isBusy}
        onConfirm={() => run(signOut)}
      />
    </>
  );
}
