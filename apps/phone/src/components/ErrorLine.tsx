import { AppText } from "./AppText";

/** Why an action failed. Draws nothing without a text. */
export function ErrorLine({ text, center }: { text?: string | null; center?: boolean }) {
  if (!text) return null;
  return (
    <AppText role="alert" variant="label" color="rose" center={center}>
      {text}
    </AppText>
  );
}
