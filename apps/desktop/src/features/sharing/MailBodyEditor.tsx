import { Field, type FieldProps } from "@quorvex/ui/Field";
import { Skeleton } from "@quorvex/ui/Skeleton";
import { lazy, type Ref, Suspense } from "react";

// The editor library is large, and most pages that can share never open the mail dialog.
const RichBody = lazy(() => import("./RichBody.tsx"));

/** `value` is HTML, and "" for an empty body. */
type Props = FieldProps & {
  value: string;
  onChange: (html: string) => void;
  /** Gets a function that inserts text at the cursor. The caller then shows the variable menu itself. */
  insertRef?: Ref<(text: string) => void>;
};

export function MailBodyEditor({ value, onChange, insertRef, ...field }: Props) {
  return (
    <Field {...field}>
      {(control) => (
        <Suspense fallback={<Skeleton className="h-48" />}>
          <RichBody control={control} value={value} onChange={onChange} insertRef={insertRef} />
        </Suspense>
      )}
    </Field>
  );
}
