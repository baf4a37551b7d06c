import { Card } from "@quorvex/ui/Card";
import type { ReactNode } from "react";

interface Props {
  /** The title in the form. Without one there is nothing to draw. */
  title: string;
  preview: ReactNode;
  children: ReactNode;
}

/** A form's card, and beside it how the desktop will show what is typed. */
export function WithPreview({ title, preview, children }: Props) {
  return (
    <div className="grid items-start gap-5 @3xl:grid-cols-[minmax(0,5fr)_minmax(0,3fr)]">
      {children}
      <Card title="Preview" className="@3xl:sticky @3xl:top-5">
        {title.trim() ? (
          preview
        ) : (
          <p className="py-6 text-center text-sm text-muted">
            The preview appears when there is a title.
          </p>
        )}
      </Card>
    </div>
  );
}
