/*
 * Builds the same five endpoints for each kind from its routes and adds them to the shared API.
 * `ENDPOINTS` then files the results under the kind, so a component can write
 * `ENDPOINTS[kind].versions.useQuery()` without branching.
 */
import type { SchemaUpload } from "@quorvex/contracts/api/admin/validator";
import { baseApi } from "../../shared/api/baseApi.ts";
import { endpoint } from "../../shared/api/endpoint.ts";
import { type Kind, KINDS } from "./kinds.ts";

/** Both lists of a kind have its one tag. The settings of the tax year can follow an uploaded or removed schema. */
function endpointsOf(kind: Kind) {
  // Each kind has its own tag, so saving an FPS schema refetches the mounted FPS lists and leaves
  // the EPS ones alone. The tag must also be listed in `tagTypes` of `baseApi`.
  const { routes, tag } = KINDS[kind];
  return {
    versions: { ...endpoint(routes.versions), providesTags: [tag] },
    validate: endpoint(routes.validate, (body: { xml: string; taxYear: string }) => ({ body })),
    schemas: { ...endpoint(routes.listSchemas), providesTags: [tag] },
    upsert: {
      ...endpoint(routes.upsertSchema, (body: SchemaUpload) => ({ body })),
      invalidatesTags: [tag, "TaxYear"] as const,
    },
    remove: {
      ...endpoint(routes.removeSchema, (taxYear: string) => ({ params: { taxYear } })),
      invalidatesTags: [tag, "TaxYear"] as const,
    },
  };
}

const [fps, eps] = [endpointsOf("FPS"), endpointsOf("EPS")];

/**
 * Endpoint names share one namespace across the whole `baseApi`, so each carries its kind.
 * Validation is a mutation without tags: it runs on demand and makes no cached list stale.
 */
const api = baseApi.injectEndpoints({
  endpoints: (build) => ({
    getFpsVersions: build.query(fps.versions),
    validateFps: build.mutation(fps.validate),
    getFpsSchemas: build.query(fps.schemas),
    upsertFpsSchema: build.mutation(fps.upsert),
    deleteFpsSchema: build.mutation(fps.remove),
    getEpsVersions: build.query(eps.versions),
    validateEps: build.mutation(eps.validate),
    getEpsSchemas: build.query(eps.schemas),
    upsertEpsSchema: build.mutation(eps.upsert),
    deleteEpsSchema: build.mutation(eps.remove),
  }),
}).endpoints;

/**
 * The keys must match those of `KINDS`, because callers index both objects with the same `Kind`.
 */
export const ENDPOINTS = {
  FPS: {
    versions: api.getFpsVersions,
    validate: api.validateFps,
    schemas: api.getFpsSchemas,
    upsert: api.upsertFpsSchema,
    remove: api.deleteFpsSchema,
  },
  EPS: {
    versions: api.getEpsVersions,
    validate: api.validateEps,
    schemas: api.getEpsSchemas,
    upsert: api.upsertEpsSchema,
    remove: api.deleteEpsSchema,
  },
};
