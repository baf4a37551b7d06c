/** The entry for `./dev start` and browser tests. A release build doesn't contain this folder. */
import "./setUp.ts";
import "../main.tsx";
