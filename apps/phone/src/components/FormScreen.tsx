import type { ReactNode } from "react";
import { BottomActions } from "./BottomActions";
import { Header } from "./Header";
import { Screen } from "./Screen";
import { Sheet } from "./Sheet";

interface FormScreenProps {
  title: string;
  onBack?: () => void;
  /**
   * The buttons of the bottom bar. Show above them why the last press failed: on a small phone, text below the form is out of
   * sight or behind the keyboard. Clear it on typing, or it hides the field. Without actions there is no bar.
   */
  actions?: ReactNode;
  children: ReactNode;
}

/** A header, a sheet with the form, and the form's buttons. */
export function FormScreen({ title, onBack, actions, children }: FormScreenProps) {
  return (
    <Screen
      scroll
      statusBar="light"
      footer={Boolean(actions) && <BottomActions>{actions}</BottomActions>}
    >
      <Header title={title} onBack={onBack} />
      <Sheet>{children}</Sheet>
    </Screen>
  );
}
