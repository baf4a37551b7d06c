import { CircleAlert, CircleCheck, LoaderCircle } from "lucide-react";
import type { ReactNode } from "react";

const BOX = "flex gap-2.5 rounded-lg px-3.5 py-3 leading-normal";

export function Alert({ children }: { children: ReactNode }) {
  return (
    <p role="alert" className={`${BOX} bg-danger-soft text-danger`}>
      <CircleAlert className="mt-0.5" />
      {children}
    </p>
  );
}

export function Status({ children }: { children: ReactNode }) {
  return (
    <output className={`${BOX} bg-success-soft text-success`}>
      <CircleCheck className="mt-0.5" />
      {children}
    </output>
  );
}

export function Spinner() {
  return <LoaderCircle className="animate-spin" />;
}

export function Waiting({ children }: { children: ReactNode }) {
  return (
    <output aria-busy className="flex items-center justify-center gap-2 py-3 text-muted">
      <Spinner />
      {children}
    </output>
  );
}
