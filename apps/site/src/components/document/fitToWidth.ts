/** Fixed-width paper on a narrow screen. It uses a transform: zoom is unreliable in messaging apps' web views. */

/** Fonts and images that arrive late change the layout. */
const LATE_LAYOUT_MS = 300;

/** Shrinks `paper` to the width of `frame`. Returns the scale, or null when the paper fits as it is. */
export function shrinkToFit(paper: HTMLElement, frame: HTMLElement): number | null {
  const [natural, available] = [paper.offsetWidth, frame.clientWidth];
  const scale = available > 0 && natural > available ? available / natural : null;
  paper.style.transform = scale === null ? "" : `scale(${scale})`;
  return scale;
}

/** Runs `fit` now, shortly afterwards and on every resize. Returns the function that stops it. */
export function keepFitted(fit: () => void): () => void {
  fit();
  const timer = setTimeout(fit, LATE_LAYOUT_MS);
  window.addEventListener("resize", fit);
  return () => {
    clearTimeout(timer);
    window.removeEventListener("resize", fit);
  };
}
