import { Children, type ReactNode } from "react";
import { View } from "react-native";
import { Column } from "./Stack";

/** The right end of a row that shows an amount above a badge. */
export function RightColumn({ children }: { children: ReactNode }) {
  return (
    <Column gap={4} style={{ alignItems: "flex-end" }}>
      {/* A badge aligns itself to the start of its parent, so each child gets a parent of its own width. */}
      {Children.map(children, (child) => child && <View>{child}</View>)}
    </Column>
  );
}
