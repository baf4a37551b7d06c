/*
 * Shows one module as a card with its icon, name, description, feature list and an on/off switch.
 * The wording comes from moduleText and the icon from moduleStyle, both chosen by the module's
 * key. Flipping the switch sends the wanted state through the store, and the switch position comes
 * back in as the entry's isActive, so the card keeps no on/off state of its own. While the module
 * is on, the footer also links to its page.
 */
import type { ModuleEntry } from "@quorvex/contracts/api/modules";
import { Badge } from "@quorvex/ui/Badge";
import { Card } from "@quorvex/ui/Card";
import { IconTile } from "@quorvex/ui/IconTile";
import { buttonClass } from "@quorvex/ui/styles.ts";
import { Switch } from "@quorvex/ui/Switch";
import { toast } from "@quorvex/ui/toast.ts";
import { ArrowRight, Check } from "lucide-react";
import { Link } from "react-router";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useAppDispatch } from "../../shared/state/hooks.ts";
import { toggleModulePreference } from "../../shared/state/slices/modules.ts";
import { moduleStyle } from "./moduleStyle.ts";
import { moduleText } from "./moduleText.ts";
import { texts } from "./texts.ts";

export function ModuleCard({ entry: { module, isActive } }: { entry: ModuleEntry }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const { name, description, features } = moduleText(module, t);
  const { Icon, tile } = moduleStyle(module.key);

  const toggle = useAction(async (switchOn: boolean) => {
    // unwrap turns a rejected request into a thrown error, so the success toast below is skipped
    // when the change fails. The toast picks its wording from switchOn, because isActive in this
    // closure is still the value from before the click.
    await dispatch(toggleModulePreference({ moduleId: module._id, isActive: switchOn })).unwrap();
    toast.success(t(switchOn ? "modulesPage.switchedOn" : "modulesPage.switchedOff", { name }));
  });

  // The fixed height keeps the footer equally tall with and without the link, so a card doesn't
  // change size when its module is switched.
  const footer = (
    <div className="flex h-7 flex-1 items-center justify-between">
      <Badge dot tone={isActive ? "success" : "neutral"}>
        {t(isActive ? "modulesPage.on" : "modulesPage.off")}
      </Badge>
      {isActive && (
        <Link
          to={module.route}
          aria-label={t("modulesPage.open", { name })}
          className={buttonClass("link", "sm")}
        >
          {t("common.open")}
          <ArrowRight className="size-3.5" />
        </Link>
      )}
    </div>
  );

  return (
    <Card footer={footer}>
      <div className="flex items-center gap-3">
        <IconTile icon={Icon} className={tile} />
        <h2 className="flex-1 text-lg font-semibold">{name}</h2>
        <Switch label={name} hideLabel checked={isActive} onChange={toggle.attempt} />
      </div>
      <p className="text-muted">{description}</p>
      <ul className="space-y-1.5 text-sm">
        {features.map((feature) => (
          <li key={feature} className="flex gap-2">
            <Check className="mt-0.5 text-subtle" />
            {feature}
          </li>
        ))}
      </ul>
    </Card>
  );
}
