/** Reads what a query's `error` or a mutation's `unwrap()` gives. */
import type { AdminErrorBody, FieldProblem } from "@quorvex/contracts/api/admin/shared";

/** The envelope's `error`; undefined for a network failure or an unreadable answer. */
export function refusalOf(error: unknown): AdminErrorBody["error"] | undefined {
  return (error as { data?: Partial<AdminErrorBody> | null } | null | undefined)?.data?.error;
}

export function errorText(error: unknown, fallback: string): string {
  return refusalOf(error)?.message || fallback;
}

/** What the server says of a field whose rule has no text of its own. */
const UNEXPLAINED = "Invalid value";

/** The first field's problem says more than "Validation failed", if it says anything. */
export function detailText(error: unknown, fallback: string): string {
  const [first] = [refusalOf(error)?.details].flat() as (Partial<FieldProblem> | undefined)[];
  const text = first?.message === UNEXPLAINED ? "" : first?.message;
  return text || errorText(error, fallback);
}

interface Query<Data> {
  data?: Data | undefined;
  error?: unknown;
  isFetching: boolean;
  refetch: () => unknown;
}

/** The props of a `DataView` for a query: `<DataView {...viewOf(admins)}>`. */
export function viewOf<Data>({ data, error, isFetching, refetch }: Query<Data>) {
  return {
    data,
    loading: isFetching && data === undefined,
    error: error ? errorText(error, "The admin API could not be reached.") : null,
    onRetry: () => void refetch(),
  };
}
