/** Lists the routes that an Express app really serves. */
import type { Express, RequestHandler } from "express";

/** The parts of Express's router that are read here. */
interface Layer {
  rawPath: string | string[];
  handle: { stack?: Layer[] };
  route?: { methods: Record<string, boolean>; stack: { handle: unknown }[] };
}

interface MountedRoute {
  signature: string;
  handlers: unknown[];
}

/** "GET /notes/:", so that the names of parameters don't matter. */
export function signatureOf({ method, path }: { method: string; path: string }): string {
  return `${method.toUpperCase()} ${path.replaceAll(/:\w+/gu, ":")}`;
}

function routesIn(stack: readonly Layer[], base: string, skip: readonly unknown[]): MountedRoute[] {
  return stack.flatMap(({ rawPath, route, handle }) => {
    const paths = [rawPath].flat().map((path) => (path === "/" ? base : base + path));
    if (!route) {
      const inner = skip.includes(handle) ? [] : (handle.stack ?? []);
      return paths.flatMap((path) => routesIn(inner, path, skip));
    }
    return paths.flatMap((path) =>
      Object.keys(route.methods).map((method) => ({
        signature: signatureOf({ method, path }),
        handlers: route.stack.map((layer) => layer.handle),
      })),
    );
  });
}

/** `skip` lists routers to leave out. */
export function mountedRoutes(app: Express, skip: readonly unknown[] = []): string[] {
  const routes = routesIn(app.router.stack as unknown as Layer[], "", skip);
  return routes.map(({ signature }) => signature);
}

/** The routes that name this guard themselves. */
export function routesBehind(app: Express, guard: RequestHandler): string[] {
  const routes = routesIn(app.router.stack as unknown as Layer[], "", []);
  return routes.flatMap(({ signature, handlers }) => (handlers.includes(guard) ? [signature] : []));
}

/** Express takes the first route that fits. After "/notes/:id", it never reaches "/notes/summary". */
export function hiddenRoutes(mounted: readonly string[]): string[] {
  const fits = (earlier: string, route: string): boolean => {
    const parts = route.split("/");
    const earlierParts = earlier.split("/");
    return (
      earlierParts.length === parts.length &&
      earlierParts.every((part, index) => part === ":" || part === parts[index])
    );
  };
  return mounted.flatMap((route, index) => {
    const earlier = mounted.slice(0, index).find((other) => other !== route && fits(other, route));
    return earlier ? [`${route} is never reached: serve it before ${earlier}`] : [];
  });
}
