// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest';
import {
  getSpeechCreditSelection,
  SPEECH_SOURCE_CHANGED,
  SPEECH_SOURCE_KEY,
  setSpeechCreditSelection,
  speechCreditCacheKey,
  speechIdentity,
} from './speechCreditSource.ts';

beforeEach(() => localStorage.clear());

const account = { id: 12, company: { id: 5, name: 'Acme' } };

test.each([
  ['the same user in the same company', { userId: '12', companyId: 5, billingOwner: 'company' }, 'company'],
  ['an id of another kind', { userId: 12, companyId: 5, billingOwner: 'company' }, 'user'],
  ['another company', { userId: '12', companyId: 6, billingOwner: 'company' }, 'user'],
  ['nothing readable', undefined, 'user'],
])('a stored choice of %s: the %4$s pays', (_, stored, billingOwner) => {
  localStorage.setItem(SPEECH_SOURCE_KEY, stored ? JSON.stringify(stored) : '{');
  expect(getSpeechCreditSelection(account)).toMatchObject({ userId: '12', billingOwner });
  expect(getSpeechCreditSelection({ id: 12 }).billingOwner).toBe('user');
});

test('a window without an account goes by the stored session', () => {
  const changed = vi.fn();
  window.addEventListener(SPEECH_SOURCE_CHANGED, changed);
  localStorage.setItem('id', '12');
  localStorage.setItem('companyId', '5');
  expect(speechCreditCacheKey()).toBe('cached_ai_speech_credits:12');
  setSpeechCreditSelection({ ...speechIdentity(account), billingOwner: 'company' });
  expect(changed).toHaveBeenCalledOnce();
  expect(getSpeechCreditSelection()).toEqual({ userId: '12', companyId: '5', billingOwner: 'company' });
  expect(speechCreditCacheKey()).toBe('cached_company_speech_credits:5');
});
