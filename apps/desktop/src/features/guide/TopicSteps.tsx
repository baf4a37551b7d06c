import { Banner } from "@quorvex/ui/Banner";
import { cn } from "@quorvex/ui/cn.ts";
import { Check, Info, Lightbulb } from "lucide-react";
import { Rich } from "./Rich.tsx";
import { Shot } from "./Shot.tsx";
import type { TopicStep } from "./topic.ts";

export function TopicSteps({ steps }: { steps: TopicStep[] }) {
  return (
    <ol>
      {steps.map((step) => (
        <li key={step.title} className="group flex gap-4">
          <div className="flex flex-col items-center">
            <Marker step={step} />
            <span className="w-px flex-1 bg-line group-last:hidden" />
          </div>
          <div className="flex min-w-0 flex-1 flex-col gap-3 pb-7 group-last:pb-0">
            <div>
              <h3 className="pt-0.5 font-semibold">{step.title}</h3>
              <p className="mt-1 max-w-prose">
                <Rich text={step.text} />
              </p>
            </div>
            {step.branches && (
              <dl className="divide-y rounded-lg border">
                {step.branches.map(({ title, text }) => (
                  <div key={title} className="px-4 py-2.5">
                    <dt className="font-semibold">{title}</dt>
                    <dd className="text-muted">
                      <Rich text={text} />
                    </dd>
                  </div>
                ))}
              </dl>
            )}
            {step.image && <Shot name={step.image} alt={step.title} />}
            {step.tip && (
              <Banner tone="info" icon={Lightbulb}>
                <Rich text={step.tip} />
              </Banner>
            )}
          </div>
        </li>
      ))}
    </ol>
  );
}

function Marker({ step }: { step: TopicStep }) {
  const circle = "grid size-7 shrink-0 place-items-center rounded-full text-sm font-bold";
  if (step.done) {
    return (
      <span className={cn(circle, "bg-success-soft text-success")}>
        <Check />
      </span>
    );
  }
  return (
    <span className={cn(circle, "bg-accent-soft text-accent-ink")}>
      {step.n === "i" ? <Info /> : step.n}
    </span>
  );
}
