/*
 * Starts loading the tax configuration and mounts the app without waiting for it.
 */
import { createRoot } from "react-dom/client";
import { App } from "./app/App.tsx";
import { loadTaxConfig } from "./shared/taxConfig/taxConfig.ts";

void loadTaxConfig();

const root = document.getElementById("root");
if (root) createRoot(root).render(<App />);
