import { Card } from "@quorvex/ui/Card";
import { cn } from "@quorvex/ui/cn.ts";
import { Skeleton } from "@quorvex/ui/Skeleton";

type Part = "activity" | "pending" | "side";

const ROWS: Partial<Record<Part, number>> = { side: 5 };

export function SkeletonShapes({ part }: { part: Part }) {
  return (
    <div aria-busy className={cn("grid gap-4", part === "pending" && "@xl:grid-cols-3")}>
      {Array.from({ length: ROWS[part] ?? 3 }, (_, row) => (
        <div key={row} className="flex gap-3">
          <Skeleton className={cn("size-8 shrink-0", part !== "pending" && "rounded-full")} />
          <div className="flex flex-1 flex-col gap-2">
            <Skeleton className="h-3 w-1/2" />
            <Skeleton className={part === "side" ? "h-3" : "h-14"} />
          </div>
          {part === "side" && <Skeleton className="h-5 w-10" />}
        </div>
      ))}
    </div>
  );
}

export function DashboardSkeleton({ part = "activity" }: { part?: Part }) {
  return (
    <Card>
      <SkeletonShapes part={part} />
    </Card>
  );
}
