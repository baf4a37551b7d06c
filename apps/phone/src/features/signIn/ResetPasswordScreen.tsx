import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { logout, resetPassword } from "../../api/auth";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { EmptyState } from "../../components/EmptyState";
import { ErrorLine } from "../../components/ErrorLine";
import { FormScreen } from "../../components/FormScreen";
import { useBusy } from "../../hooks/useBusy";
import { useT } from "../../i18n/language";
import { errorText } from "../../lib/errorText";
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
  const [error, setError] = useState("");
  const [isBusy, run] = useBusy();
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

  const save = async (): Promise<void> => {
    setError("");
    try {
      await resetPassword(token, entry.password);
      // The account is signed out everywhere now, so a session on this device goes too.
      if (await hasLocalSession()) await logout();
      setOutcome("done");
    } catch (failure) {
      if (errorOf(failure).code === "MOBILE_RESET_INVALID") setOutcome("invalid");
      else setError(errorText(failure, t, passwordRefusals(t)));
    }
  };

  return (
    <FormScreen
      title={title}
      actions={
        <Button
          label={t("auth.savePassword")}
          disabled={!meetsRules(entry)}
          busy={isBusy}
          onPress={() => run(save)}
        />
      }
    >
      <AppText color="text2">{t("auth.resetIntro")}</AppText>
      <NewPasswordFields value={entry} onChange={setEntry} />
      <ErrorLine text={error} />
    </FormScreen>
  );
}
