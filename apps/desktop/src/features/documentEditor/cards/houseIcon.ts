const OUTLINE = "M3 10.5 12 3l9 7.5V20a1 1 0 0 1-1 1H4a1 1 0 0 1-1-1zM9.5 21v-7h5v7";
/** Four times the icon's 24 px, so that it prints sharply. */
const SCALE = 4;

let address: string | undefined;

/** A PNG data address, because the server drops `svg` from documents. */
export function houseIcon(): string {
  if (address) return address;
  const canvas = document.createElement("canvas");
  canvas.width = canvas.height = 24 * SCALE;
  const pen = canvas.getContext("2d");
  if (pen) {
    pen.scale(SCALE, SCALE);
    Object.assign(pen, { strokeStyle: "#fff", lineWidth: 1.75, lineJoin: "round" });
    pen.stroke(new Path2D(OUTLINE));
  }
  address = canvas.toDataURL("image/png");
  return address;
}
