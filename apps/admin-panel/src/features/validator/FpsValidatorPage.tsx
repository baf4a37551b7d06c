/*
 * Renders the shared validator page with its kind set to FPS.
 */
import { ValidatorPage } from "./ValidatorPage.tsx";

export default function FpsValidatorPage() {
  return <ValidatorPage kind="FPS" />;
}
