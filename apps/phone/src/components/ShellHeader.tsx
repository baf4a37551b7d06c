import type { ReactNode } from "react";
import { View } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";
import { BrandTop } from "./BrandTop";
import { type HomeHeaderProps, HomeHeaderRows } from "./HomeHeaderRows";
import { Column, Row } from "./Stack";
import { BackButton } from "./TitleRow";

interface ShellHeaderProps extends HomeHeaderProps {
  /** With a title it heads a list; without one it is the home header. */
  title?: string;
  rightAction?: ReactNode;
  /** Only for a tab root that was pushed from another screen. */
  onBack?: () => void;
  padBottom?: number;
  flat?: boolean;
  /** The home header's rows without a band, for `HeroSurface`. */
  rowsOnly?: boolean;
  children?: ReactNode;
}

/** The header of a tab's root screen. */
export function ShellHeader({
  title,
  rightAction,
  onBack,
  padBottom,
  flat,
  rowsOnly,
  children,
  ...home
}: ShellHeaderProps) {
  const { space, colors } = useTheme();
  const ground = flat ? undefined : colors.bg;
  if (title === undefined) {
    const rows = <HomeHeaderRows {...home} />;
    return rowsOnly ? (
      rows
    ) : (
      <BrandTop paddingBottom={padBottom ?? space.topHomeBottom} ground={ground}>
        {rows}
      </BrandTop>
    );
  }
  return (
    <BrandTop paddingBottom={padBottom ?? space.topShortBottom} ground={ground}>
      <Column gap={12}>
        <Row gap={4}>
          {onBack && (
            <View style={{ marginLeft: -space.topbarMarginX }}>
              <BackButton onPress={onBack} testID="shell.back" />
            </View>
          )}
          <Column fill>
            <AppText role="heading" variant="title" color="onAccent" lines={1}>
              {title}
            </AppText>
            {Boolean(home.companyName) && (
              <AppText variant="sub" color="onAccent" lines={1}>
                {home.companyName}
              </AppText>
            )}
          </Column>
          {rightAction}
        </Row>
        {children}
      </Column>
    </BrandTop>
  );
}
