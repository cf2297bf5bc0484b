/** Whether dictation can run right now: the line to the service, and the helper that hears the key. */
import { useEffect, useRef, useState } from 'react';
import { ask, listen, request } from '#renderer/foundation/bridge.ts';
import { useShared } from '#renderer/foundation/storeHooks.ts';
import { track } from '#renderer/foundation/telemetry/productTelemetry.ts';
import type { HelperHealth } from '#shared/records.ts';

const isHealth = (value: unknown): value is HelperHealth => typeof value === 'object' && value !== null;

export const useSpeechHealth = () => {
  const isOn = useShared((state) => state.settings.whisperEnabled !== false);
  const [link, setLink] = useState('disconnected');
  const [health, setHealth] = useState<HelperHealth>({ state: 'ok', errorCode: null });
  const [retrying, setRetrying] = useState(false);
  /** Counts the main process's messages: an answer is older than one that came since it was asked for. */
  const news = useRef(0);

  useEffect(() => {
    let isShown = true;
    const ends = [
      listen('pushHelperHealth', (next) => {
        if (!isHealth(next)) return;
        news.current += 1;
        setHealth(next);
      }),
      listen('speechLinkStatusChanged', setLink),
    ];
    void ask('getHelperHealth').then((next) => isShown && !news.current && isHealth(next) && setHealth(next));
    void ask('getSpeechLinkStatus').then((status) => isShown && status && setLink(status));
    return () => {
      isShown = false;
      // Answers that are still to come are for nobody.
      news.current += 1;
      for (const end of ends) end();
    };
  }, []);

  const { state, errorCode: error } = health;
  const isBlocked = isOn && (state === 'blocked' || state === 'missing');
  const reported = useRef('');
  useEffect(() => {
    if (!isBlocked || reported.current === state) return;
    reported.current = state;
    track('ai_speech_blocked_shown', { state, error });
  }, [isBlocked, state, error]);

  const retry = async () => {
    if (retrying) return;
    setRetrying(true);
    const before = news.current;
    track('native_helper_retry_clicked', { state, error });
    const next = await request('retryNativeHelper').catch(() => undefined);
    if (isHealth(next) && before === news.current) setHealth(next);
    setRetrying(false);
  };

  return { isOn, link, state, isBlocked, retrying, retry };
};
