import { Button } from "@quorvex/ui/Button";
import { Dialog } from "@quorvex/ui/Dialog";
import { useSingleRun } from "@quorvex/ui/useSingleRun.ts";
import { Smartphone } from "lucide-react";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { LateHours } from "./lateHours.ts";

const MOST_NAMES = 10;

type Props = {
  people: readonly LateHours[];
  onMakeAgain: () => unknown;
  onSend: () => unknown;
  onClose: () => void;
};

export function LateHoursDialog({ people, onMakeAgain, onSend, onClose }: Props) {
  const t = useT(texts);
  const [busy, run] = useSingleRun();
  const named = people
    .slice(0, MOST_NAMES)
    .map(({ name, hours, paid }) => t("banner.lateHours.person", { name, hours, paid }));
  const more = people.length - named.length;
  if (more > 0) named.push(t("banner.andMore", { count: more }));
  return (
    <Dialog
      size="sm"
      icon={Smartphone}
      tone="warning"
      title={t("banner.send")}
      description={t("banner.lateHours.text", { people: named.join("; ") })}
      busy={busy}
      onClose={onClose}
      footer={
        <>
          <Button disabled={busy} onClick={() => run(onSend)}>
            {t("banner.lateHours.send")}
          </Button>
          <Button variant="primary" disabled={busy} onClick={() => run(onMakeAgain)}>
            {t("banner.lateHours.again")}
          </Button>
        </>
      }
    />
  );
}
