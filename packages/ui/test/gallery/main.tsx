/** Every control on one page, for the kit's browser test and for looking at. */
import { createRoot } from "react-dom/client";
import { Page, PageHeader } from "../../src/Page.tsx";
import "../../src/theme.css";
import { ToastHost } from "../../src/ToastHost.tsx";
import { UiProvider } from "../../src/UiProvider.tsx";
import { Display } from "./Display.tsx";
import { Inputs } from "./Inputs.tsx";
import { Tables } from "./Tables.tsx";

const look = new URLSearchParams(location.search);
document.documentElement.className = look.get("theme") ?? "";

createRoot(document.getElementById("root") as HTMLElement).render(
  <UiProvider language={look.get("language") === "tr" ? "tr" : "en"}>
    <main>
      <Page>
        <PageHeader title="Controls" description="Pennine Joinery Ltd · 2026/27 · Month 7" />
        <Display />
        <Inputs />
        <Tables />
      </Page>
    </main>
    <ToastHost />
  </UiProvider>,
);
