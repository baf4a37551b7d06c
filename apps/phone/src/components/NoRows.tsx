import type { Query } from "../hooks/useQuery";
import { EmptyState, type EmptyStateProps } from "./EmptyState";
import { Loaded } from "./Loaded";

interface NoRowsProps extends EmptyStateProps {
  query: Query<unknown>;
  /** The text of a failure that can be retried. */
  message?: string;
}

/** Takes the place of a list's rows: the list is loading, has failed to load, or is empty. */
export function NoRows({ query, message, ...empty }: NoRowsProps) {
  // Until a load ends, the data can be that of another filter.
  const settled = query.loading ? { ...query, data: undefined } : query;
  return (
    <Loaded query={settled} message={message}>
      {() => <EmptyState {...empty} />}
    </Loaded>
  );
}
