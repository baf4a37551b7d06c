import type { ReactNode } from "react";
import type { LinkState } from "../hooks/useActiveLink";
import { useT } from "../i18n/language";
import { isWaiting } from "../lib/activeLink";
import { EmptyState } from "./EmptyState";
import { Loaded } from "./Loaded";
import { WaitingState } from "./WaitingState";

interface LinkGateProps {
  state: LinkState;
  /** False if the link lacks the screen's permission. */
  isAllowed?: boolean;
  /** The texts of the no-access state. */
  title?: string;
  text?: string;
  children?: ReactNode;
}

/** Draws its children once the active link is known and may use the screen. */
export function LinkGate({ state, isAllowed = true, title, text, children }: LinkGateProps) {
  const t = useT();
  if (state.link && isAllowed) return children;
  if (!state.link && state.me?.links.some(isWaiting)) return <WaitingState />;
  return (
    <Loaded query={{ ...state, data: state.me }}>
      {() => (
        <EmptyState
          icon="lock"
          title={title ?? t("common.noAccessTitle")}
          text={text ?? t("common.noAccessBody")}
        />
      )}
    </Loaded>
  );
}
