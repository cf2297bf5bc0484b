// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { chatTypeLabel, ticketTypeLabel } from '#renderer/dashboard/data/ticketRecords.ts';
import { staticT, type Translate } from '#shared/translate.ts';
import { messageFault, messageOf } from './messageRules.ts';

const t: Translate = (key, values) => staticT('en', key, values);

test.each([
  [undefined, ''],
  ['Feature Request', 'Feature Request'],
  ['COMPANYMEETING', 'Company Meeting'],
  ['login_problem', 'Login Problem'],
  ['account-question', 'Account Question'],
  ['featureRequestV2', 'Feature Request V2'],
])('the type "%s" reads "%s"', (type, label) => expect(ticketTypeLabel(type, t)).toBe(label));

test('above a chat an unknown type stands as it came', () => {
  expect(chatTypeLabel('feature_request', t)).toBe('Feature_request');
});

test.each([
  ['<p></p>', 'messageRequired'],
  ['<p><img src="data:image/png;base64,AA=="></p>', 'messageRequired'],
  ['<p>ab</p>', 'messageMin'],
  ['<p>abc</p>', undefined],
  [`<p><b>${'a'.repeat(987)}</b></p>`, 'messageMax'],
])('%.40s: %s', (html, fault) => expect(messageFault(messageOf(html))?.text).toBe(fault));
