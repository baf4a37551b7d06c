import type { ReactNode } from "react";
import { Banner } from "./Banner.tsx";
import { Button } from "./Button.tsx";
import { FailedState } from "./EmptyState.tsx";
import { SkeletonRows } from "./Skeleton.tsx";
import { useWords } from "./words.ts";

type Props<Data> = {
  /** Null or undefined until the first answer. */
  data: Data | null | undefined;
  /** Only needed when `data` starts as an empty list. */
  loading?: boolean;
  /** The text of the last failure. */
  error?: string | false | null;
  onRetry: () => unknown;
  /** Shown for an empty list, or when `isEmpty` says so. */
  empty?: ReactNode;
  isEmpty?: (data: Data) => boolean;
  skeleton?: ReactNode;
  children: (data: Data) => ReactNode;
};

const isEmptyList = (data: unknown) => Array.isArray(data) && data.length === 0;

/** Loading, failed, empty or loaded. Loaded data stays on screen during a reload and after a failed one. */
export function DataView<Data>({ data, loading, error, onRetry, ...props }: Props<Data>) {
  const words = useWords();
  const missing = data === null || data === undefined;

  if (missing || (props.isEmpty ?? isEmptyList)(data)) {
    if (error && !loading) return <FailedState message={error} onRetry={onRetry} />;
    if (missing || loading) {
      return (
        <div aria-busy>
          <output className="sr-only">{words.loading}</output>
          {props.skeleton ?? <SkeletonRows />}
        </div>
      );
    }
    if (props.empty) return props.empty;
  }

  const retry = (
    <Button size="sm" onClick={() => onRetry()}>
      {words.retry}
    </Button>
  );
  return (
    <>
      {error && (
        <Banner tone="danger" actions={retry}>
          {error}
        </Banner>
      )}
      {props.children(data)}
    </>
  );
}
