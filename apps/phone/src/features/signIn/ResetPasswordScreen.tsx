import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { logout, resetPassword } from "../../api/auth";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { EmptyState } from "../../components/EmptyState";
import { ErrorLine } from "../../components/ErrorLine";
import { FormScreen } from "../../components/FormScreen";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { resetTo, useParam } from "../../lib/navigation";
import { PATHS } from "../../lib/paths";
import { hasLocalSession } from "../../session/store";
import { passwordRefusals } from "./failures";
import { meetsRules, NewPasswordFields, NO_PASSWORD } from "./NewPasswordFields";

/** Opened by the mailed link. The token is in the fragment, which no web server logs. */
export function ResetPasswordScreen() {
  const t = useT();
  const token = /(?:^|&)t=([^&]+)/u.exec(useParam("#"))?.[1];
  const [entry, setEntry] = useState(NO_PASSWORD);
  const [outcome, setOutcome] = useState<"done" | "invalid" | null>(null);
  const writer = useWrite();
  const title = t("auth.resetTitle");

  if (outcome === "done") {
    return (
      <FormScreen title={title}>
        <EmptyState
          icon="check"
          tone="green"
          title={t("auth.resetDoneTitle")}
          text={t("auth.resetDoneBody")}
        >
          <Button label={t("auth.signIn")} onPress={() => resetTo(PATHS.login)} />
        </EmptyState>
      </FormScreen>
    );
  }
  if (!token || outcome === "invalid") {
    return (
      <FormScreen title={title}>
        <EmptyState
          icon="x"
          tone="rose"
          title={t("auth.resetInvalidTitle")}
          text={t("auth.resetInvalidBody")}
        >
          <Button
            variant="soft"
            label={t("auth.sendResetLink")}
            onPress={() => resetTo(PATHS.forgot)}
          />
        </EmptyState>
      </FormScreen>
    );
  }

  const save = (): void =>
    writer.run({
      send: () => resetPassword(token, entry.password),
      async onDone() {
        // The account is signed out everywhere now, so a session on this device goes too.
        if (await hasLocalSession()) await logout();
        setOutcome("done");
      },
      onFailed(failure) {
        const { code, isLost } = errorOf(failure);
        // After a lost answer, the link is spent because the password was saved.
        if (code === "MOBILE_RESET_INVALID" && !isLost) setOutcome("invalid");
      },
    });

  return (
    <FormScreen
      title={title}
      actions={
        <>
          <ErrorLine text={writer.text(passwordRefusals(t))} />
          <Button
            label={t("auth.savePassword")}
            disabled={!meetsRules(entry)}
            busy={writer.isBusy}
            onPress={save}
          />
        </>
      }
    >
      <AppText color="text2">{t("auth.resetIntro")}</AppText>
      <NewPasswordFields
        value={entry}
        onChange={(typed) => {
          writer.clearFailure();
          setEntry(typed);
        }}
      />
    </FormScreen>
  );
}
