const SCRIPT = `try {
  var mode = localStorage.getItem("theme"), root = document.documentElement;
  if (mode === "light" || mode === "dark" || mode === "system") {
    root.dataset.theme = mode;
    root.classList.toggle("dark", mode === "dark" || (mode === "system" && matchMedia("(prefers-color-scheme: dark)").matches));
  }
} catch (error) {}`;

/** Applies a stored theme before the first paint. Without one, the page stays light. */
export function ThemeInitScript() {
  return <script dangerouslySetInnerHTML={{ __html: SCRIPT }} />;
}
