import { FailedState } from "@quorvex/ui/EmptyState";
import { SkeletonRows } from "@quorvex/ui/Skeleton";
import type { ReactNode } from "react";

interface Props<Data> {
  title: string;
  part: { data: Data | null | undefined; failed: boolean; reload: () => void };
  children: (data: Data) => ReactNode;
}

export function SideSection<Data>({
  title,
  part: { data, failed, reload },
  children,
}: Props<Data>) {
  if (data === null || (Array.isArray(data) && data.length === 0)) return null;
  return (
    <section aria-label={title} className="flex flex-col gap-3 p-4">
      <h2 className="font-semibold">{title}</h2>
      {failed && <FailedState compact onRetry={reload} />}
      {data === undefined ? !failed && <SkeletonRows rows={3} /> : children(data)}
    </section>
  );
}
