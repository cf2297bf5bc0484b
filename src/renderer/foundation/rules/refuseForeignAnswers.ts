import { AxiosError, type AxiosInstance, type AxiosResponse } from 'axios';
import { asFailure } from '../requestPolicy.ts';

/** The server writes JSON, or a table as CSV; a web page comes from something that stands in front of it. */
const isWebPage = ({ data, headers }: Pick<AxiosResponse, 'data' | 'headers'>): boolean =>
  typeof data === 'string' &&
  (/^\s*<(!doctype|html)/i.test(data) || String(headers?.['content-type'] ?? '').startsWith('text/html'));

/** An error that is no JSON: the server writes no such thing. */
const isForeignError = (response: AxiosResponse): boolean =>
  isWebPage(response) || (response.status >= 400 && typeof response.data === 'string');

const serverIsAway = (response: AxiosResponse) =>
  new AxiosError(
    'The answer is not from the server',
    AxiosError.ERR_NETWORK,
    response.config,
    response.request,
  );

/**
 * A gateway or a hotel's sign-in page answers in place of the server, with any status. Whatever it says, the
 * server is away: nothing is saved, and nobody is signed out.
 */
export const refuseForeignAnswers = (client: AxiosInstance): void => {
  client.interceptors.response.use(
    (response) => {
      if (isWebPage(response)) throw serverIsAway(response);
      return response;
    },
    (error: unknown) => {
      const response = asFailure(error).response as AxiosResponse | undefined;
      throw response && isForeignError(response) ? serverIsAway(response) : error;
    },
  );
};
