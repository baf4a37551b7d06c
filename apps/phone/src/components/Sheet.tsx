import { View, type ViewProps } from "react-native";
import { useTheme } from "../theme/ThemeProvider";
import { roundedTop } from "./surfaces";

interface SheetProps extends ViewProps {
  /** The page ground with square corners, instead of the rounded card. */
  flat?: boolean;
  gap?: number;
}

/** The content of a sign-in, form or detail screen. It overlaps the band above it. */
export function Sheet({ flat, gap, style, ...props }: SheetProps) {
  const theme = useTheme();
  const { space, colors } = theme;
  return (
    <View
      {...props}
      style={[
        {
          flexGrow: 1,
          marginTop: -space.sheetMarginTop,
          gap: gap ?? space.sheetGap,
          paddingTop: space.sheetPadTop,
          paddingHorizontal: space.sheetPadX,
          paddingBottom: space.sheetPadBottom,
        },
        flat
          ? { backgroundColor: colors.bg }
          : { backgroundColor: colors.surface, ...roundedTop(theme) },
        style,
      ]}
    />
  );
}
