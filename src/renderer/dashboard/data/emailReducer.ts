import type { Reply, Wrapped } from '#renderer/foundation/apiClient.ts';
import { requestCases, slice } from '#renderer/foundation/slices/slice.ts';
import type { EmailTemplate } from './emailActions.ts';

interface EmailTemplatesState {
  /** Whole answers. */
  emails: Reply<Wrapped<EmailTemplate[]>> | never[];
  emailsLoader: boolean;
  singleEmail: Reply<Wrapped<EmailTemplate>> | Record<string, never> | null;
  singleEmailLoader: boolean;
  addLoader: boolean;
  updateLoader: boolean;
  sendEmailLoader: boolean;
}

const initial: EmailTemplatesState = {
  emails: [],
  emailsLoader: false,
  singleEmail: {},
  singleEmailLoader: false,
  addLoader: false,
  updateLoader: false,
  sendEmailLoader: false,
};

const request = requestCases<EmailTemplatesState>();

export const emailReducer = slice(initial, {
  ...request('GET_EMAILS', 'emailsLoader', (_, emails: EmailTemplatesState['emails']) => ({ emails })),
  GET_EMAILS_ERROR: (state) => ({ ...state, emails: [], emailsLoader: false }),
  ...request('GET_SINGLE_EMAIL', 'singleEmailLoader', (_, singleEmail: Reply<Wrapped<EmailTemplate>>) => ({
    singleEmail,
  })),
  GET_SINGLE_EMAIL_ERROR: (state) => ({ ...state, singleEmail: null, singleEmailLoader: false }),
  ...request('POST_EMAIL', 'addLoader'),
  ...request('PATCH_EMAIL', 'updateLoader'),
  ...request('POST_SEND_EMAIL', 'sendEmailLoader'),
});
