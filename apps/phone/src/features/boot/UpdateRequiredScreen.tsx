/*
 * Shows one notice with one button, which opens the store address from the build configuration
 * outside the app. The platform changes just the label: Android gets the Google Play text,
 * anything else the App Store text.
 */
import { Linking, Platform } from "react-native";
import { STORE_URL } from "../../api/buildConfig";
import { BrandScreen } from "../../components/BrandScreen";
import { Button } from "../../components/Button";
import { EmptyState } from "../../components/EmptyState";
import { useT } from "../../i18n/language";

/** A dead end until the app is updated. */
export function UpdateRequiredScreen() {
  const t = useT();
  return (
    <BrandScreen centered>
      <EmptyState icon="download" title={t("auth.updateTitle")} text={t("auth.updateBody")}>
        <Button
          label={t(Platform.OS === "android" ? "auth.openGooglePlay" : "auth.openAppStore")}
          onPress={() => void Linking.openURL(STORE_URL).catch(() => {})}
        />
      </EmptyState>
    </BrandScreen>
  );
}
