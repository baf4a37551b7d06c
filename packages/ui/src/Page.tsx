import { ChevronLeft } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn.ts";

const WIDTHS = { narrow: "max-w-4xl", normal: "max-w-7xl", full: "max-w-none" };

type PageProps = {
  width?: keyof typeof WIDTHS;
  /** Exactly as high as the page area, for a screen with its own scrolling panes. */
  fill?: boolean;
  className?: string;
  children: ReactNode;
};

export function Page({ width = "normal", fill, className, children }: PageProps) {
  return (
    <div
      className={cn(
        "@container mx-auto flex w-full min-w-0 flex-col gap-5 p-5 lg:px-8 lg:py-7",
        WIDTHS[width],
        fill && "min-h-0 flex-1",
        className,
      )}
    >
      {children}
    </div>
  );
}

type HeaderProps = {
  title: string;
  /** The context: company, tax year, period. */
  description?: ReactNode;
  /** Badges after the title. */
  meta?: ReactNode;
  /** An avatar before the title. */
  leading?: ReactNode;
  back?: { label: string; onClick: () => unknown };
  /** At most one primary button, last. */
  actions?: ReactNode;
};

export function PageHeader({ title, description, meta, leading, back, actions }: HeaderProps) {
  return (
    <div>
      {/* React puts it into the document's head, before the one of index.html. */}
      <title>{`${title} | Quorvex`}</title>
      {back && (
        <button
          type="button"
          onClick={() => void back.onClick()}
          className="mb-1.5 -ml-1 flex h-6 items-center gap-0.5 rounded-sm text-sm font-medium text-muted hover:text-ink"
        >
          <ChevronLeft />
          {back.label}
        </button>
      )}
      <div className="flex flex-wrap items-center gap-x-4 gap-y-3">
        {leading}
        <div className="min-w-0 flex-1 basis-64">
          <div className="flex flex-wrap items-center gap-x-2.5 gap-y-1">
            <h1 className="min-w-0 text-xl font-bold tracking-tight wrap-break-word">{title}</h1>
            {meta}
          </div>
          {description && <div className="mt-0.5 max-w-3xl text-muted">{description}</div>}
        </div>
        {actions && <div className="flex flex-wrap items-center gap-2">{actions}</div>}
      </div>
    </div>
  );
}

/** A wrapping row of search, filters and view switches. `ml-auto` pushes the rest to the right. */
export function Toolbar({ className, children }: { className?: string; children: ReactNode }) {
  return <div className={cn("flex flex-wrap items-center gap-2", className)}>{children}</div>;
}
