/*
 * Draws a level-two heading above a section, inset from the sides, with a gap over it unless
 * `topGap` is false.
 */
import { useTheme } from "../theme/ThemeProvider";
import { AppText } from "./AppText";

export function SectionLabel({ children, topGap = true }: { children: string; topGap?: boolean }) {
  const { space } = useTheme();
  return (
    <AppText
      role="heading"
      aria-level={2}
      variant="sectionLabel"
      color="text2"
      style={{ paddingHorizontal: space.scale[4], marginTop: topGap ? space.stackGap : 0 }}
    >
      {children}
    </AppText>
  );
}
