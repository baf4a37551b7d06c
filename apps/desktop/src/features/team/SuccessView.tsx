/*
 * Tells the user that an action succeeded and closes itself after three seconds, counting down in
 * the text.
 */
import { Dialog } from "@quorvex/ui/Dialog";
import { CircleCheck } from "lucide-react";
import { useEffect, useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

const COUNTDOWN_SECONDS = 3;

export function SuccessView({ title, onClose }: { title: string; onClose: () => void }) {
  const t = useT(texts);
  const [count, setCount] = useState(COUNTDOWN_SECONDS);
  useEffect(() => {
    // One timer per second: the count goes 3, 2, 1, and at 1 the timer calls onClose instead of
    // showing 0.
    const timer = setTimeout(() => (count > 1 ? setCount(count - 1) : onClose()), 1000);
    // Clears the pending timer when the dialog is closed early, so onClose is not called a second
    // time.
    return () => clearTimeout(timer);
  }, [count, onClose]);
  return (
    <Dialog
      size="sm"
      icon={CircleCheck}
      tone="success"
      title={title}
      description={t("myTeam.closing", { count })}
      onClose={onClose}
    />
  );
}
