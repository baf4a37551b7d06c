import { Form, FormError } from "@quorvex/ui/Form";
import type { ReactNode } from "react";

interface Props {
  onSubmit?: () => unknown;
  /** See `Form`. */
  isChanged: boolean | "never";
  error?: string;
  footer: ReactNode;
  children: ReactNode;
}

/** The body of a stage, with its buttons kept in view at the bottom of the drawer. */
export function StageForm({
  onSubmit = () => undefined,
  isChanged,
  error,
  footer,
  children,
}: Props) {
  return (
    <Form onSubmit={onSubmit} isChanged={isChanged} className="@container flex-1 gap-0">
      <div className="flex flex-1 flex-col gap-5 p-5">
        <FormError>{error}</FormError>
        {children}
      </div>
      <div className="sticky bottom-0 z-2 flex flex-wrap items-center justify-end gap-2 border-t bg-sunken px-5 py-3">
        {footer}
      </div>
    </Form>
  );
}
