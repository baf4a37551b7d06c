import { API_CONFIG } from "../shared/api/config.ts";
import { getItem, setItem } from "../shared/storage.ts";
import { installBridgeStandIn } from "./bridgeStandIn.ts";

// Browser tests share one build, and each has its API on another port.
API_CONFIG.BASE_URL = localStorage.getItem("dev.apiUrl") ?? API_CONFIG.BASE_URL;
installBridgeStandIn();

// A release starts in Turkish. The demonstration of `./dev start` starts in English.
if (import.meta.env.DEV && !getItem("language")) setItem("language", "en");
