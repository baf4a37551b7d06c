import type { ReactNode } from "react";
import type { Query } from "../hooks/useQuery";
import { useTheme } from "../theme/ThemeProvider";
import { QueryError } from "./QueryError";
import { Skeleton } from "./Skeleton";

interface LoadedProps<Data> {
  query: Pick<Query<Data>, "data" | "error" | "refetch">;
  /** The text of a failure that can be retried. */
  message?: string;
  children?: (data: Data) => ReactNode;
}

/** A query's data, or its failure, or a skeleton while the first load runs. */
export function Loaded<Data>({ query, message, children }: LoadedProps<Data>) {
  const { space, radius } = useTheme();
  const { data, error, refetch } = query;
  if (error) return <QueryError error={error} message={message} onRetry={() => void refetch()} />;
  if (data !== undefined) return children?.(data);
  return [1, 2, 3].map((row) => (
    <Skeleton key={row} height={space.scale[72]} radius={radius.card} />
  ));
}
