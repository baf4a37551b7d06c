import { View } from "react-native";
import { Badge } from "../../components/Badge";
import { PasswordField } from "../../components/CredentialFields";
import { Row } from "../../components/Stack";
import { useT } from "../../i18n/language";
import { MIN_PASSWORD_LENGTH } from "../../lib/credentials";

export interface NewPassword {
  password: string;
  repeat: string;
}

export const NO_PASSWORD: NewPassword = { password: "", repeat: "" };

/** The rules that the phone can check. The server also refuses common passwords. */
function rulesOf({ password, repeat }: NewPassword) {
  return [
    { label: "auth.ruleLength", isMet: password.length >= MIN_PASSWORD_LENGTH },
    { label: "auth.ruleMatch", isMet: password !== "" && password === repeat },
  ] as const;
}

export const meetsRules = (value: NewPassword): boolean =>
  rulesOf(value).every(({ isMet }) => isMet);

export function NewPasswordFields({
  value,
  onChange,
}: {
  value: NewPassword;
  onChange: (value: NewPassword) => void;
}) {
  const t = useT();
  return (
    <>
      <PasswordField
        autoComplete="new-password"
        value={value.password}
        onChangeText={(password) => onChange({ ...value, password })}
      />
      <PasswordField
        label={t("auth.repeatPassword")}
        autoComplete="new-password"
        value={value.repeat}
        onChangeText={(repeat) => onChange({ ...value, repeat })}
      />
      <Row gap={8} style={{ flexWrap: "wrap" }}>
        {rulesOf(value).map(({ label, isMet }) => (
          <View
            key={label}
            accessible
            role="img"
            aria-label={t(isMet ? "auth.ruleMet" : "auth.ruleNotMet", { rule: t(label) })}
          >
            <Badge tone={isMet ? "green" : "neutral"} label={isMet ? `✓ ${t(label)}` : t(label)} />
          </View>
        ))}
      </Row>
    </>
  );
}
