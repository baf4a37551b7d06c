/*
 * Renders the shared validator page with its kind set to EPS.
 */
import { ValidatorPage } from "./ValidatorPage.tsx";

export default function EpsValidatorPage() {
  return <ValidatorPage kind="EPS" />;
}
