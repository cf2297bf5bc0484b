/** The page's one client for the service's REST API; its rules are installed when the window starts. */
import axios, { type AxiosRequestConfig, type AxiosResponse } from 'axios';
import { appConfig } from './appConfig.ts';
import { authService } from './authService.ts';
import { noticeServerReturn } from './serverReturn.ts';

export type Query = Record<string, unknown>;
export type RequestOptions = Pick<
  AxiosRequestConfig,
  'timeout' | 'background' | 'bookkeeping' | 'headers' | 'params' | 'signal' | 'data' | 'onDownloadProgress'
>;

/** The service wraps most answers in `data`. */
export interface Wrapped<Data = unknown> {
  data: Data;
}
/** Of a record that is there already: only what was changed, and the version that was read. */
export type Changes<Body> = Partial<Body> & { expectedUpdatedAt?: string };
export type Reply<Body = Wrapped> = AxiosResponse<Body>;

export const httpClient = axios.create({ timeout: 30_000 });
noticeServerReturn(httpClient);

const at = (path: string): string => appConfig.api.baseApi + path;

/** Read anew for each request, so that a token refreshed by another window is used at once. */
export const AuthHeader = (): { Authorization?: string } => {
  const token = authService.getLocalStorageItem('accessToken');
  return token ? { Authorization: `Bearer ${token}` } : {};
};

/** A creation whose answer got lost is sent again with its key, and then made only once. */
export const once = (key?: string): RequestOptions => (key ? { headers: { 'Idempotency-Key': key } } : {});

export const apiClient = {
  getRoute: <Body = Wrapped>(url: string, params?: Query): Promise<Reply<Body>> =>
    httpClient.get<Body>(url, { params }),

  get: <Body = Wrapped>(path: string, params?: Query, options?: RequestOptions): Promise<Reply<Body>> =>
    httpClient.get<Body>(at(path), { ...options, params }),

  post: <Body = Wrapped>(path: string, body?: unknown, options?: RequestOptions): Promise<Reply<Body>> =>
    httpClient.post<Body>(at(path), body, options),

  put: <Body = Wrapped>(path: string, body?: unknown, options?: RequestOptions): Promise<Reply<Body>> =>
    httpClient.put<Body>(at(path), body, options),

  deleteMethod: <Body = Wrapped>(path: string, options?: RequestOptions): Promise<Reply<Body>> =>
    httpClient.delete<Body>(at(path), options),

  patch: <Body = Wrapped>(path: string, body?: unknown, options?: RequestOptions): Promise<Reply<Body>> =>
    httpClient.patch<Body>(at(path), body, {
      ...options,
      headers: { Accept: 'application/json', 'Content-Type': 'application/json', ...options?.headers },
    }),
};
