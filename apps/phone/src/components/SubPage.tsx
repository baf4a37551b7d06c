import type { ReactNode } from "react";
import { Header } from "./Header";
import { ListSurface } from "./ListSurface";
import { Screen } from "./Screen";

interface SubPageProps {
  title: string;
  onBack: () => void;
  onRefresh?: () => unknown;
  children: ReactNode;
}

/** A short list under a title with a back arrow. */
export function SubPage({ title, onBack, onRefresh, children }: SubPageProps) {
  return (
    <Screen background="bg" statusBar="light">
      <ListSurface
        header={<Header flat tall title={title} onBack={onBack} />}
        onRefresh={onRefresh}
      >
        {children}
      </ListSurface>
    </Screen>
  );
}
