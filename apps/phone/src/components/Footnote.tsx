/*
 * Small text in the secondary colour; it takes a plain string, not elements.
 */
import { AppText } from "./AppText";

export function Footnote({ children }: { children: string }) {
  return (
    <AppText variant="bodySmall" color="text2">
      {children}
    </AppText>
  );
}
