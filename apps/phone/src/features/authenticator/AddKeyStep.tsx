/*
 * Hands the new key to an authenticator app, by opening its link, by copying or by reading it off
 * the screen. The parent supplies the key and moves on through onAdded, which rests on the
 * person's word; the code typed in the next step is the proof.
 */
import { setStringAsync } from "expo-clipboard";
import { useState } from "react";
import { Linking } from "react-native";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { ErrorLine } from "../../components/ErrorLine";
import { Column } from "../../components/Stack";
import { TextLink } from "../../components/TextLink";
import { useT } from "../../i18n/language";
import { groupKey } from "../../lib/otpauth";
import { SetupStep } from "./SetupStep";

/**
 * ExplainStep takes the secret out of the link, so the two belong together.
 */
export interface SetupKey {
  otpauthUrl: string;
  secret: string;
}

export function AddKeyStep({ otpauthUrl, secret, onAdded }: SetupKey & { onAdded: () => void }) {
  const t = useT();
  // Holds what the clipboard call reports, so a failed copy doesn't claim success. The plain
  // secret is copied, not the form that groupKey shows.
  const [isCopied, setIsCopied] = useState(false);
  // Opening the link rejects when no app takes it; the key above can still be entered by hand.
  const [hasNoApp, setHasNoApp] = useState(false);
  return (
    <SetupStep step={2} actions={<Button label={t("auth.added")} onPress={onAdded} />}>
      <Card>
        <Column gap={8} center>
          <AppText variant="sectionLabel" color="text2">
            {t("auth.setupKey")}
          </AppText>
          <AppText testID="totp.key" selectable variant="sheetTitle" center>
            {groupKey(secret)}
          </AppText>
          <TextLink
            label={t(isCopied ? "auth.copied" : "auth.copyKey")}
            onPress={() => void setStringAsync(secret).then(setIsCopied, () => {})}
          />
        </Column>
      </Card>
      <Button
        variant="soft"
        icon="key"
        label={t("auth.openAuthenticator")}
        onPress={() => void Linking.openURL(otpauthUrl).catch(() => setHasNoApp(true))}
      />
      {hasNoApp && <ErrorLine center text={t("auth.noAuthenticatorApp")} />}
    </SetupStep>
  );
}
