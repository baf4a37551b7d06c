/*
 * Starts the panel: three set-up calls run once, before the first render, and then the app is
 * mounted with its store. Without a `root` element nothing is rendered.
 */
import "./app/styles.css";
import { StrictMode } from "react";
import { createRoot } from "react-dom/client";
import { Provider } from "react-redux";
import { App } from "./app/App.tsx";
import { reloadAfterUpgrade } from "./app/reloadAfterUpgrade.ts";
import { followSystemTheme } from "./app/theme.ts";
import { guardUnsavedInput } from "./shared/state/drafts.ts";
import { createStore } from "./shared/state/store.ts";

followSystemTheme();
reloadAfterUpgrade();
guardUnsavedInput();

const root = document.getElementById("root");
if (root) {
  createRoot(root).render(
    <StrictMode>
      <Provider store={createStore()}>
        <App />
      </Provider>
    </StrictMode>,
  );
}
