import { appConfig } from '#renderer/foundation/appConfig.ts';

/** A page of the product's web site; null when this build knows of none. */
export const publicPage = (path: string): string | null =>
  URL.parse(path, appConfig.mainWebsiteDomain)?.href ?? null;
