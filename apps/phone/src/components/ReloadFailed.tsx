import type { Reloadable } from "../hooks/useQuery";
import { useT } from "../i18n/language";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { Row } from "./Stack";
import { TextLink } from "./TextLink";

/** Says that what is on the screen couldn't be reloaded. Draws nothing otherwise. */
export function ReloadFailed({ query }: { query?: Reloadable }) {
  const { colors, radius, space } = useTheme();
  const t = useT();
  if (!query?.reloadError) return null;
  return (
    <Row
      role="status"
      gap={12}
      style={{
        backgroundColor: colors.amberSoft,
        borderRadius: radius.card,
        // Also clears a phone's home indicator, where nothing is below.
        margin: space.scale[16],
        marginTop: space.scale[8],
        paddingHorizontal: space.scale[16],
      }}
    >
      <AppText variant="label" weight={700} color="amber" style={{ flex: 1 }}>
        {t("common.reloadFailed")}
      </AppText>
      <TextLink label={t("common.retry")} onPress={() => void query.refetch()} />
    </Row>
  );
}
