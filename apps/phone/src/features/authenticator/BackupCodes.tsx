/*
 * Shows the codes as selectable text and passes them on as one message with a code per line. The
 * system's share sheet comes first, and the clipboard steps in when that call fails.
 */
import { setStringAsync } from "expo-clipboard";
import { useState } from "react";
import { Share } from "react-native";
import { AppText } from "../../components/AppText";
import { Button } from "../../components/Button";
import { Card } from "../../components/Card";
import { useT } from "../../i18n/language";
import { useTheme } from "../../theme/ThemeProvider";

/** The codes in two columns, and a button that shares them. Without a share sheet they are copied. */
export function BackupCodes({ codes }: { codes: readonly string[] }) {
  const { space } = useTheme();
  const t = useT();
  // Turns true only through the fallback; a normal share leaves the button as it was.
  const [isCopied, setIsCopied] = useState(false);

  async function share(): Promise<void> {
    const message = codes.join("\n");
    try {
      // Closing the sheet without a choice is no error on a phone, so it doesn't lead to the copy.
      await Share.share({ message });
    } catch {
      // If the clipboard fails as well, false keeps the share label on the button.
      setIsCopied(await setStringAsync(message).catch(() => false));
    }
  }

  return (
    <>
      <Card role="list" style={{ flexDirection: "row", flexWrap: "wrap", rowGap: space.scale[12] }}>
        {codes.map((code) => (
          <AppText
            key={code}
            role="listitem"
            selectable
            variant="bodyBold"
            tabular
            center
            style={{ width: "50%" }}
          >
            {code}
          </AppText>
        ))}
      </Card>
      <Button
        variant="soft"
        icon={isCopied ? "check" : "share"}
        label={t(isCopied ? "auth.copied" : "auth.shareCodes")}
        onPress={() => void share()}
      />
    </>
  );
}
