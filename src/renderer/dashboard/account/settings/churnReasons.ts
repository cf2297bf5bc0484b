import type { TextIn } from '#shared/translationTable.ts';

/** Why people leave, as the deletion form asks and the service stores it. */
interface Reason {
  text: TextIn<'profile'>;
  details: { label: TextIn<'profile'>; placeholder: TextIn<'profile'>; required?: true };
}

const optional: Reason['details'] = {
  label: 'churnOptionalDetailsLabel',
  placeholder: 'churnOptionalDetailsPlaceholder',
};

export const CHURN_REASONS: Readonly<Record<string, Reason>> = {
  personal: { text: 'churnReasonPersonal', details: optional },
  not_what_expected: {
    text: 'churnReasonExpectation',
    details: { label: 'churnExpectationLabel', placeholder: 'churnOneSentencePlaceholder' },
  },
  found_alternative: {
    text: 'churnReasonAlternative',
    details: { label: 'churnAlternativeLabel', placeholder: 'churnAlternativePlaceholder', required: true },
  },
  too_complicated: {
    text: 'churnReasonTooComplicated',
    details: { label: 'churnTooComplicatedLabel', placeholder: 'churnOneSentencePlaceholder' },
  },
  app_not_working: { text: 'churnReasonNotWorking', details: optional },
  functionality_issue: { text: 'churnReasonFunctionalityIssue', details: optional },
  other: {
    text: 'churnReasonOther',
    details: { label: 'churnOtherDetailsLabel', placeholder: 'churnOtherPlaceholder', required: true },
  },
};

export const mayDelete = (reason: string, details: string): boolean =>
  Object.hasOwn(CHURN_REASONS, reason) && (!CHURN_REASONS[reason]?.details.required || details.trim() !== '');
