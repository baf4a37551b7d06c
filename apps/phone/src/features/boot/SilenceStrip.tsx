/*
 * Shows a status line at the foot of the app for as long as the connection module reports silence,
 * and nothing otherwise.
 */
import { useSyncExternalStore } from "react";
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { isSilent, subscribe } from "../../api/connection";
import { AppText } from "../../components/AppText";
import { Row } from "../../components/Stack";
import { useT } from "../../i18n/language";
import { useTheme } from "../../theme/ThemeProvider";

/** Below every screen, while requests get no answer. */
export function SilenceStrip() {
  const t = useT();
  const { colors, space } = useTheme();
  // The larger of inset and spacing becomes the bottom padding: with 34 and 8 it is 34, not 42.
  const { bottom } = useSafeAreaInsets();
  // The last hook here, so returning early skips none.
  if (!useSyncExternalStore(subscribe, isSilent)) return null;
  return (
    <Row
      role="status"
      style={{
        justifyContent: "center",
        backgroundColor: colors.amberSoft,
        paddingTop: space.scale[8],
        paddingBottom: Math.max(bottom, space.scale[8]),
        paddingHorizontal: space.scale[16],
      }}
    >
      <AppText variant="label" weight={700} color="amber" center>
        {t("common.noConnectionYet")}
      </AppText>
    </Row>
  );
}
