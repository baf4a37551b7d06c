import type { FileBrowser } from "@quorvex/contracts/api/mobile/employerViews";
import { AppText } from "../../components/AppText";
import { Icon } from "../../components/Icon";
import { Row } from "../../components/Stack";
import { TextLink } from "../../components/TextLink";
import { useT } from "../../i18n/language";
import { useTheme } from "../../theme/ThemeProvider";

interface BreadcrumbProps {
  path: FileBrowser["path"];
  /** Without an id: the top level. */
  onOpen: (folderId?: string) => void;
}

export function Breadcrumb({ path, onOpen }: BreadcrumbProps) {
  const t = useT();
  const { colors } = useTheme();
  return (
    <Row gap={4} style={{ flexWrap: "wrap" }}>
      <TextLink label={t("employer.filesRoot")} onPress={() => onOpen()} />
      {path.map(({ id, name }, index) => (
        <Row key={id} gap={4}>
          <Icon name="chevR" size={14} color={colors.text2} />
          {index < path.length - 1 ? (
            <TextLink label={name} onPress={() => onOpen(id)} />
          ) : (
            <AppText variant="link" color="text2" lines={1}>
              {name}
            </AppText>
          )}
        </Row>
      ))}
    </Row>
  );
}
