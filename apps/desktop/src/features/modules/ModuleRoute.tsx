import { notice } from "@quorvex/ui/toast.ts";
import { type ReactNode, useEffect } from "react";
import { Navigate } from "react-router";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";
import { useMyModules } from "./useMyModules.ts";

/** Guards the page of a switchable module. A module list that fails to load locks nobody out. */
export function ModuleRoute({ moduleKey, children }: { moduleKey: string; children: ReactNode }) {
  const t = useT(texts);
  const { entries, failure } = useMyModules();
  const isOff = entries?.every(({ module, isActive }) => !isActive || module.key !== moduleKey);

  useEffect(() => {
    if (isOff) notice.info(t("modulesPage.turnedOff"), { id: "module-turned-off" });
  }, [isOff, t]);

  if (isOff) return <Navigate to="/modules" replace />;
  return entries || failure ? children : null;
}
