import { useT } from "../i18n/language";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Row } from "./Stack";

export function OfflineBanner() {
  const { colors, space } = useTheme();
  const t = useT();
  return (
    <Row
      role="alert"
      gap={8}
      style={{
        backgroundColor: colors.amberSoft,
        paddingVertical: space.scale[8],
        paddingHorizontal: space.scale[16],
      }}
    >
      <AppText variant="label" weight={700} color="amber">
        {t("common.offline")}
      </AppText>
      <AppText variant="label" color="amber" lines={1} style={{ flex: 1 }}>
        {t("common.offlineBody")}
      </AppText>
    </Row>
  );
}
