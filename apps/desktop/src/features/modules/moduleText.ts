/*
 * Chooses the name, description and features to show for a module, translated where its key has an
 * entry in the English texts.
 */
import type { ModuleInfo } from "@quorvex/contracts/api/modules";
import type { Translator } from "../../shared/i18n/translate.ts";
import { en } from "./en.ts";

type KnownKey = keyof typeof en.modulesPage.items;

function isKnown(key: string | undefined): key is KnownKey {
  // Object.hasOwn ignores inherited names, so a key such as "toString" doesn't count as known, as
  // it would with the in operator.
  return key !== undefined && Object.hasOwn(en.modulesPage.items, key);
}

/** A module that this version has no texts for keeps the server's. */
export function moduleText(module: Partial<ModuleInfo>, t: Translator<typeof en>) {
  const { key, name = "", description = "", features = [] } = module;
  if (!isKnown(key)) return { name, description, features };
  return {
    name: t(`modulesPage.items.${key}.name`),
    description: t(`modulesPage.items.${key}.description`),
    features: t(`modulesPage.items.${key}.features`),
  };
}
