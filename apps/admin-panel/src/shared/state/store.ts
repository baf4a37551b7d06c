import { configureStore, type Middleware } from "@reduxjs/toolkit";
import { baseApi } from "../api/baseApi.ts";
import { authSlice, selectUser, type WithAuth } from "../session/authSlice.ts";

/** The next person in this tab must not see the lists of the previous one. */
const emptyCacheWhenSignInEnds: Middleware<object, WithAuth> = (store) => (next) => (action) => {
  const previous = selectUser(store.getState());
  const result = next(action);
  if (previous && previous._id !== selectUser(store.getState())?._id) {
    store.dispatch(baseApi.util.resetApiState());
  }
  return result;
};

export function createStore() {
  return configureStore({
    reducer: { auth: authSlice.reducer, api: baseApi.reducer },
    middleware: (defaults) => defaults().concat(emptyCacheWhenSignInEnds, baseApi.middleware),
    // The actions hold passwords and tokens.
    devTools: false,
  });
}

export type AppStore = ReturnType<typeof createStore>;
