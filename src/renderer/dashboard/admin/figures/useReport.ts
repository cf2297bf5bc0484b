/** Figures that a screen asks for itself and keeps only while it is shown. */
import { useCallback, useEffect, useRef, useState } from 'react';
import { apiClient, type Query } from '#renderer/foundation/apiClient.ts';
import { asFailure } from '#renderer/foundation/requestPolicy.ts';
import { requestToken } from '#shared/requestToken.ts';

/** The service's own words for a failure. */
export const serverText = (error: unknown): string | undefined =>
  (asFailure(error).response?.data as { message?: string } | undefined)?.message;

export const failureText = (error: unknown, otherwise: string): string =>
  serverText(error) || asFailure(error).message || otherwise;

interface Report<Body> {
  /** What the last answer held. */
  body: Body | null;
  loading: boolean;
  error: string | null;
  reload(): void;
}

interface Options {
  /** What to say when the failure has no words of its own. */
  failed: string;
  /** What the report is about: another value asks again. */
  of?: string;
}

export const useReport = <Body>(path: string, params: Query, { failed, of }: Options): Report<Body> => {
  const [state, setState] = useState<Omit<Report<Body>, 'reload'>>({
    body: null,
    loading: true,
    error: null,
  });
  const [answers] = useState(requestToken);
  const failedText = useRef(failed);
  failedText.current = failed;
  const query = JSON.stringify(params);

  // biome-ignore lint/correctness/useExhaustiveDependencies: see `of`
  const reload = useCallback(() => {
    const isLatest = answers.next();
    setState(({ body }) => ({ body, loading: true, error: null }));
    apiClient.get<Body>(path, JSON.parse(query)).then(
      ({ data }) => isLatest() && setState({ body: data, loading: false, error: null }),
      (error) =>
        isLatest() &&
        setState(({ body }) => ({ body, loading: false, error: failureText(error, failedText.current) })),
    );
  }, [answers, path, query, of]);

  useEffect(() => {
    reload();
    return answers.cancel;
  }, [answers, reload]);
  return { ...state, reload };
};
