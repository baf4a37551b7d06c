import { UiProvider } from "@quorvex/ui/UiProvider";
import { BrowserRouter } from "react-router";
import { SessionGate } from "../features/auth/SessionGate.tsx";
import { AppRoutes } from "./AppRoutes.tsx";

export function App() {
  return (
    <UiProvider language="en">
      <BrowserRouter>
        <SessionGate>
          <AppRoutes />
        </SessionGate>
      </BrowserRouter>
    </UiProvider>
  );
}
