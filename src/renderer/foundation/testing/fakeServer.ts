/** Stands in for the service in tests of pages: one function answers every request of the page's client. */
import { AxiosError, AxiosHeaders, type InternalAxiosRequestConfig } from 'axios';
import { httpClient } from '../apiClient.ts';

export interface FakeRequest {
  method: string;
  /** Below the API's base, as in "/secured/users/7". */
  path: string;
  headers: Record<string, string>;
  params?: Record<string, unknown>;
  body?: unknown;
}
/** A text is the code of a failure without an answer, such as "ERR_NETWORK". */
export type FakeAnswer = string | { status?: number; body?: unknown; headers?: Record<string, string> };

const bodyOf = (data: unknown): unknown => {
  try {
    return typeof data === 'string' ? JSON.parse(data) : data;
  } catch {
    return data;
  }
};

export const installFakeServer = (answer: (request: FakeRequest) => FakeAnswer | Promise<FakeAnswer>) => {
  const requests: FakeRequest[] = [];
  httpClient.defaults.adapter = async (config: InternalAxiosRequestConfig) => {
    const request: FakeRequest = {
      method: (config.method ?? 'get').toUpperCase(),
      path: (config.url ?? '').replace(/^.*\/api\/v1/, ''),
      headers: { ...(config.headers.toJSON() as Record<string, string>) },
      params: config.params,
      body: bodyOf(config.data),
    };
    requests.push(request);
    const given = await answer(request);
    if (typeof given === 'string') throw new AxiosError('Network Error', given, config, {});
    const { status = 200, body = {}, headers = {} } = given;
    const response = {
      status,
      statusText: '',
      data: body,
      headers: new AxiosHeaders(headers),
      config,
      request: {},
    };
    if (status < 300) return response;
    const message = `Request failed with status code ${status}`;
    throw new AxiosError(
      message,
      status < 500 ? 'ERR_BAD_REQUEST' : 'ERR_BAD_RESPONSE',
      config,
      {},
      response,
    );
  };
  return { requests, paths: () => requests.map(({ method, path }) => `${method} ${path}`) };
};
