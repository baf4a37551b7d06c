/*
 * Lays out a scrolling screen as a brand band with a sheet below it, and an optional footer
 * outside the sheet. The band holds the logo and tagline, the sheet an optional heading and then
 * the children.
 */
import type { ReactNode } from "react";
import { useIsShort } from "../hooks/useIsShort";
import { AppText } from "./AppText";
import { BrandTop } from "./BrandTop";
import { Logo } from "./Logo";
import { Screen } from "./Screen";
import { Sheet } from "./Sheet";
import { Column } from "./Stack";

interface BrandScreenProps {
  tagline?: string;
  title?: string;
  /**
   * Appears only together with a title; without one it is dropped.
   */
  subtitle?: string;
  /** Centres the sheet's content vertically. */
  centered?: boolean;
  /** Stays in view below the sheet: a keypad. */
  footer?: ReactNode;
  children: ReactNode;
}

/** A screen under the brand mark, for before the app is open: sign-in, lock, update. */
export function BrandScreen({
  tagline,
  title,
  subtitle,
  centered,
  footer,
  children,
}: BrandScreenProps) {
  // Only a short screen with a footer loses the logo, and with it the tagline and the tall band.
  // The hook has to stay on the left of the operator: tested after the footer, it would be skipped
  // in some renders, which React's hook order forbids.
  const hasRoomForLogo = !useIsShort() || !footer;
  return (
    <Screen scroll statusBar="light" footer={footer}>
      <BrandTop variant={hasRoomForLogo ? "tall" : "default"}>
        {hasRoomForLogo && (
          <Column center gap={12}>
            <Logo />
            {Boolean(tagline) && (
              <AppText variant="tagline" color="onAccent" center>
                {tagline}
              </AppText>
            )}
          </Column>
        )}
      </BrandTop>
      <Sheet style={centered && { justifyContent: "center" }}>
        {Boolean(title) && (
          <Column gap={4}>
            <AppText role="heading" variant="title">
              {title}
            </AppText>
            {Boolean(subtitle) && (
              <AppText variant="sub" color="text2">
                {subtitle}
              </AppText>
            )}
          </Column>
        )}
        {children}
      </Sheet>
    </Screen>
  );
}
