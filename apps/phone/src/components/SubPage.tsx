/*
 * Puts `children` on a scrolling surface with a back-arrow header inside a full screen, and leaves
 * loading to the caller.
 */
import type { ReactNode } from "react";
import type { Reloadable } from "../hooks/useQuery";
import { Header } from "./Header";
import { ListSurface } from "./ListSurface";
import { Screen } from "./Screen";

interface SubPageProps {
  title: string;
  onBack: () => void;
  /**
   * Handed on to `ListSurface` as it is; a page without anything to reload leaves it out.
   */
  query?: Reloadable;
  children: ReactNode;
}

/** A short list under a title with a back arrow. */
export function SubPage({ title, onBack, query, children }: SubPageProps) {
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface header={<Header flat tall title={title} onBack={onBack} />} query={query}>
        {children}
      </ListSurface>
    </Screen>
  );
}
