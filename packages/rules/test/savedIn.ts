declare const TextDecoder: new (label: string) => { decode: (bytes: Uint8Array) => string };

/** The bytes of a text file that a computer with this code page has saved. */
export function savedIn(codePage: string, text: string): Uint8Array {
  const bytes = Uint8Array.from({ length: 256 }, (_, byte) => byte);
  const characters = new TextDecoder(codePage).decode(bytes);
  return Uint8Array.from(text, (character) => {
    const byte = characters.indexOf(character);
    if (byte === -1) throw new Error(`${codePage} has no ${character}`);
    return byte;
  });
}
