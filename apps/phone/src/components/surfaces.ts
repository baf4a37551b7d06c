/** Measures and styles that the bands and the surfaces share. */
import { useSafeAreaInsets } from "react-native-safe-area-context";
import { useTheme } from "../theme/ThemeProvider";
import type { Theme } from "../theme/tokens";

/** Where a band's content starts: below the safe area, and never higher than the usual status bar. */
export function useStatusPadding(): number {
  return Math.max(useSafeAreaInsets().top, useTheme().size.statusBarIos);
}

export function roundedTop({ radius }: Theme) {
  return { borderTopLeftRadius: radius.sheet, borderTopRightRadius: radius.sheet };
}

export function cardStyle({ colors, radius, shadow }: Theme) {
  return { backgroundColor: colors.surface, borderRadius: radius.card, boxShadow: shadow.cardCss };
}

export function bottomBarStyle(theme: Theme) {
  return {
    ...roundedTop(theme),
    backgroundColor: theme.colors.surface,
    boxShadow: theme.shadow.navCss,
  };
}

/** The outline of one choice among several. */
export function choiceBorder({ border, colors }: Theme, isSelected: boolean) {
  return isSelected
    ? { borderWidth: border.focus, borderColor: colors.accent }
    : { borderWidth: border.hairline, borderColor: colors.line };
}
