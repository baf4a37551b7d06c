import type { ReactNode } from "react";
import { useT } from "../i18n/language";
import { EmptyState } from "./EmptyState";

/** In place of a company whose new Owner Quorvex still has to verify. */
export function WaitingState({ children }: { children?: ReactNode }) {
  const t = useT();
  return (
    <EmptyState
      icon="clock"
      tone="amber"
      title={t("auth.resultPendingTitle")}
      text={t("auth.resultPendingBody")}
    >
      {children}
    </EmptyState>
  );
}
