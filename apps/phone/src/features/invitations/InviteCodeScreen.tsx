import { router } from "expo-router";
import { useState } from "react";
import { errorOf } from "../../api/apiError";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { ErrorLine } from "../../components/ErrorLine";
import { Field } from "../../components/Field";
import { FormScreen } from "../../components/FormScreen";
import { Note } from "../../components/Note";
import { seedFields } from "../../design/seeds";
import { useWrite } from "../../hooks/useWrite";
import { useT } from "../../i18n/language";
import { goBack } from "../../lib/navigation";
import { invitePath, PATHS } from "../../lib/paths";
import { openByCode } from "./letterCode";

/** For an invitation that came by letter. */
export function InviteCodeScreen() {
  const t = useT();
  const [code, setCode] = useState(seedFields.inviteCode);
  const { run, isBusy, failure, text, clearFailure } = useWrite();
  const isUnknown = errorOf(failure).status === 404;

  function submit(): void {
    if (!code.trim()) return;
    run({
      send: () => openByCode(code.trim()),
      onDone: (token) => router.push(`${invitePath(token)}?fromCode=1`),
    });
  }

  return (
    <FormScreen
      title={t("auth.invitationCode")}
      onBack={() => goBack(PATHS.login)}
      actions={
        <>
          {isUnknown ? (
            <Note
              tone="rose"
              icon="x"
              title={t("auth.inviteInvalidTitle")}
              text={t("auth.inviteInvalidBody")}
            />
          ) : (
            <ErrorLine text={text()} />
          )}
          <Button label={t("auth.continue")} busy={isBusy} onPress={submit} />
        </>
      }
    >
      <AppText color="text2">{t("auth.inviteCodeIntro")}</AppText>
      <Field
        label={t("auth.invitationCode")}
        help={t("auth.inviteCodeHelp")}
        autoCapitalize="characters"
        autoCorrect={false}
        returnKeyType="done"
        value={code}
        onChangeText={(typed) => {
          clearFailure();
          setCode(typed);
        }}
        onSubmitEditing={submit}
      />
    </FormScreen>
  );
}
