import type { Label } from "../labels.ts";

/** Labels that no dictionary has as a fixed text, such as a button whose text holds a number. */
export const GUIDE_GLOSSARY: Record<string, Label> = {};
