import type { PermissionEntry, PermissionKey } from "@quorvex/contracts/phoneAccess";
import { AppText } from "../../components/AppText";
import { Card } from "../../components/Card";
import { Footnote } from "../../components/Footnote";
import { Icon } from "../../components/Icon";
import { SectionLabel } from "../../components/SectionLabel";
import { Column, Row } from "../../components/Stack";
import { Toggle } from "../../components/Toggle";
import { useT } from "../../i18n/language";
import { useTheme } from "../../theme/ThemeProvider";
import { NEVER, permissionTexts } from "./permissions";

interface PermissionSwitchesProps {
  catalog: readonly PermissionEntry[];
  granted: readonly PermissionKey[];
  disabled: boolean;
  onChange: (key: PermissionKey, isGranted: boolean) => void;
}

function Group({ catalog, granted, disabled, onChange }: PermissionSwitchesProps) {
  const t = useT();
  return (
    <Card>
      <Column gap={16}>
        {catalog.map(({ key }) => {
          const { label, line } = permissionTexts(key);
          return (
            <Row key={key} gap={12}>
              <Column fill gap={2}>
                <AppText variant="bodyBold">{t(label)}</AppText>
                <Footnote>{t(line)}</Footnote>
              </Column>
              <Toggle
                accessibilityLabel={t(label)}
                value={granted.includes(key)}
                disabled={disabled}
                onValueChange={(isGranted) => onChange(key, isGranted)}
              />
            </Row>
          );
        })}
      </Column>
    </Card>
  );
}

export function PermissionSwitches({ catalog, ...switches }: PermissionSwitchesProps) {
  const t = useT();
  const { colors } = useTheme();
  return (
    <>
      <SectionLabel>{t("employer.vaCanSee")}</SectionLabel>
      <Group {...switches} catalog={catalog.filter(({ group }) => group === "view")} />
      <SectionLabel>{t("employer.vaCanDo")}</SectionLabel>
      <Group {...switches} catalog={catalog.filter(({ group }) => group === "act")} />
      <SectionLabel>{t("employer.vaNever")}</SectionLabel>
      <Card>
        <Column gap={12}>
          {NEVER.map((text) => (
            <Row key={text} gap={12}>
              <Icon name="lock" size={18} color={colors.text2} />
              <AppText color="text2">{t(text)}</AppText>
            </Row>
          ))}
        </Column>
      </Card>
    </>
  );
}
