import { Dialog } from "@base-ui/react/dialog";
import { LoaderCircle, type LucideIcon } from "lucide-react";
import type { ReactNode } from "react";
import { cn } from "./cn.ts";
import { BACKDROP } from "./Dialog.tsx";

type Props = {
  isOpen: boolean;
  title?: string;
  description?: string;
  icon?: LucideIcon;
  /** Replaces the three dots: a `Progress`, when the amount of work is known. */
  children?: ReactNode;
};

/** A wait dialog that only its owner can close. */
export function LoadingModal({
  isOpen,
  title = "Loading...",
  description = "Please wait while we process your request.",
  icon: Icon = LoaderCircle,
  children,
}: Props) {
  return (
    <Dialog.Root open={isOpen} disablePointerDismissal>
      <Dialog.Portal>
        <Dialog.Backdrop forceRender className={cn(BACKDROP, "z-2000")} />
        <Dialog.Popup className="fixed top-1/2 left-1/2 z-2000 w-88 -translate-1/2 animate-fade-in rounded-xl border bg-surface p-7 text-center shadow-dialog outline-none">
          <Icon className="mx-auto mb-4 size-7 animate-spin text-accent-ink" />
          <Dialog.Title className="text-lg font-semibold">{title}</Dialog.Title>
          <Dialog.Description className="mt-1 mb-5 text-sm text-muted">
            {description}
          </Dialog.Description>
          {children ?? (
            <div className="flex justify-center gap-1.5">
              {["0s", "0.1s", "0.2s"].map((animationDelay) => (
                <span
                  key={animationDelay}
                  style={{ animationDelay }}
                  className="size-1.5 animate-bounce rounded-full bg-accent"
                />
              ))}
            </div>
          )}
        </Dialog.Popup>
      </Dialog.Portal>
    </Dialog.Root>
  );
}
