/** Steps that several topics share. */
import type { StepDraft } from "../topic.ts";

export const SWITCH_ON_MODULE: StepDraft = {
  image: "set-modules-switch",
  title: ["Switch the module on", "Modülü açın"],
  text: [
    "If it isn't in your menu yet, open [[navigation.modules]] (1) and turn on the module's switch (2). This changes only your own menu.",
    "Modül menünüzde yoksa [[navigation.modules]] (1) sayfasında modülün anahtarını (2) açın. Bu yalnızca sizin menünüzü değiştirir.",
  ],
};
