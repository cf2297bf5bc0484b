import Box from '@mui/material/Box';
import Typography from '@mui/material/Typography';
import { useState } from 'react';
import { z } from 'zod';
import {
  addEmail,
  deleteEmail,
  type EmailTemplate,
  editEmail,
  type Recipients,
  sendEmail,
} from '#renderer/dashboard/data/emailActions.ts';
import { useDashboard } from '#renderer/dashboard/data/stores.ts';
import { setSnackbarMessage } from '#renderer/foundation/actions/setSnackbarMessage.ts';
import { appConfig } from '#renderer/foundation/appConfig.ts';
import { useAppDispatch, useShared } from '#renderer/foundation/storeHooks.ts';
import { useTranslate } from '#renderer/foundation/translation.tsx';
import { RichTextEditor } from '#renderer/snippets/editor/RichTextEditor.tsx';
import AppButton from '#renderer/ui/AppButton.tsx';
import { DialogFrame } from '#renderer/ui/DialogFrame.tsx';
import { FormField } from '#renderer/ui/form/FormField.tsx';
import { says } from '#renderer/ui/form/fieldError.ts';
import { NewerFields } from '#renderer/ui/form/NewerNotice.tsx';
import { useFields } from '#renderer/ui/form/useFields.ts';
import { useLeaveGuard } from '#renderer/ui/form/useLeaveGuard.ts';
import { useVersion } from '#renderer/ui/form/useVersion.ts';
import { formatDateTime } from '#renderer/ui/formatDateTime.ts';
import { useCloseDialog, useLeaveDialog } from '#renderer/ui/useCloseDialog.ts';
import { useConfirm } from '#renderer/ui/useConfirm.tsx';
import { changesBetween } from '#shared/changesBetween.ts';
import { regexHtmlToPlainText } from '#shared/snippet/htmlToPlainText.ts';
import { EmailUsersSelectorWrapper } from './EmailUsersSelectorWrapper.tsx';
import { useLeftOut } from './useLeftOut.ts';

const NAME_LENGTH = 1000;
const texts = 'adminDashboard.emails';

const schemaFor = (isNew: boolean) =>
  z.object({
    name: z
      .string()
      .trim()
      .min(1, says(`${texts}.emailNameRequired`))
      .max(NAME_LENGTH, says(`${texts}.emailNameMaxLength`)),
    secretKey: isNew ? z.string() : z.string().min(1, says(`${texts}.secretKeyRequired`)),
  });

const readable = ({ name, value }: Pick<EmailTemplate, 'name' | 'value'>) => ({
  name,
  value: regexHtmlToPlainText(value),
});

export interface EmailDialogData {
  /** None: a new one is written. */
  email?: EmailTemplate;
  getEmails(): unknown;
  setPageNumber(page: number): void;
  /** From 1. */
  pageNumber: number;
}

export const EmailModalWrapper = () => {
  const t = useTranslate();
  const dispatch = useAppDispatch();
  const close = useCloseDialog();
  const leave = useLeaveDialog();
  const data = useShared((state) => state.modalReducer.data as unknown as EmailDialogData);
  const [{ email, getEmails, setPageNumber, pageNumber }] = useState(data);
  const updating = useDashboard((state) => state.emailReducer.updateLoader);
  const [schema] = useState(() => schemaFor(!email));
  const { values, field, submit, busy } = useFields(
    schema,
    { name: email?.name ?? '', secretKey: '' },
    'left',
  );
  const [value, setValue] = useState(email?.value ?? '');
  const [sendToAllUsers, setSendToAllUsers] = useState(true);
  const [selectedUsersEmails, setSelectedUsersEmails] = useState<string[]>([]);
  const version = useVersion(email);
  const [openedAt] = useState(() => new Date());
  const [ask, dialog] = useConfirm();
  const leftOut = useLeftOut();
  /** The service sends what it has stored. */
  const isWriting = values.name !== (email?.name ?? '') || value !== (email?.value ?? '');
  const isChanged = email !== undefined && isWriting;
  // A mail that is there can be changed or sent.
  const guard = useLeaveGuard(isWriting, email ? { save: undefined } : {});
  const tell = (text: 'emailDeleted' | 'emailEditedSuccess') =>
    dispatch(setSnackbarMessage(t(`${texts}.${text}`), 'success'));

  const tellSent = ({ sent, ...recipients }: { sent: number } & Recipients) => {
    const { total } = recipients;
    const isWhole = sent === total;
    const outcome = isWhole
      ? t(`${texts}.emailSentSuccess`)
      : t(`${texts}.emailSentPartly`, { sent, total, page: t('adminDashboard.tabEmailLogs') });
    const text = [outcome, leftOut(recipients)].filter(Boolean).join(' ');
    dispatch(setSnackbarMessage(text, isWhole ? 'success' : 'warning'));
  };

  const add = submit(async ({ name }) => {
    if (email || !(await dispatch(addEmail({ name, value, secretKey: '' })))) return false;
    close();
    void getEmails();
    return true;
  });

  const actionsFor = (template: EmailTemplate) => {
    const send = () =>
      ask({
        title: `\u2139\ufe0f ${t(`${texts}.sendEmailConfirm`)}`,
        run: async () => {
          close();
          const request = { sendToAllUsers, selectedUsersEmails, ...template, ...values };
          const reply = await version.save((seen) => dispatch(sendEmail({ ...request, ...seen })));
          if (reply) tellSent(reply.data.data);
          // It may be another one by now, which has to be read first.
          else void getEmails();
        },
      });
    const remove = () =>
      ask({
        title: `\u26d4\ufe0f ${t(`${texts}.deleteEmailConfirm`)}`,
        run: () => dispatch(deleteEmail(template.id)),
        after: () => {
          if (pageNumber === 1) void getEmails();
          else setPageNumber(1);
          tell('emailDeleted');
          close();
        },
      });
    const edit = async () => {
      const changes = changesBetween(template, { name: values.name, value });
      if (!(await version.save((seen) => dispatch(editEmail(template.id, { ...changes, ...seen }))))) return;
      close();
      tell('emailEditedSuccess');
      void getEmails();
    };
    return (
      <>
        <AppButton className="main-btn-primary" disabled={updating || isChanged} onClick={send}>
          {t(`${texts}.sendEmail`)}
        </AppButton>
        <AppButton className="main-btn-error" onClick={remove}>
          {t('common.delete')}
        </AppButton>
        <AppButton className="main-btn-secondary" disabled={updating} onClick={() => void edit()}>
          {t(`${texts}.edit`)}
        </AppButton>
      </>
    );
  };

  return (
    <form noValidate {...guard.form(add)}>
      <DialogFrame
        title={t(`${texts}.emailTitle`)}
        closeLabel={t(`${texts}.closeEmailModalAria`)}
        width={820}
        actions={
          <>
            {email ? (
              actionsFor(email)
            ) : (
              <AppButton type="submit" className="main-btn-primary" busy={busy}>
                {t(`${texts}.addEmail`)}
              </AppButton>
            )}
            <AppButton className="main-btn-secondary" onClick={leave}>
              {t('common.close')}
            </AppButton>
          </>
        }
      >
        {version.newer && (
          <NewerFields newer={readable(version.newer)} values={readable({ ...values, value })} />
        )}
        <FormField {...field('name')} label={t(`${texts}.name`)} autoFocus />
        {email && (
          <>
            <FormField
              {...field('secretKey')}
              label={t(`${texts}.secretKey`)}
              type="password"
              autoComplete="new-password"
            />
            <EmailUsersSelectorWrapper
              sendToAllUsers={sendToAllUsers}
              setSendToAllUsers={(all) => {
                setSendToAllUsers(all);
                if (all) setSelectedUsersEmails([]);
              }}
              setSelectedUsersEmails={setSelectedUsersEmails}
              sendToAllUsersLabel={t(`${texts}.sendToAllUsers`)}
            />
          </>
        )}
        <Box sx={{ mt: 2 }}>
          <RichTextEditor
            kind="letter"
            takesFocus={false}
            label={t(`${texts}.emailTitle`)}
            messageValue={value}
            setMessage={setValue}
            preserveWhitespace
          />
        </Box>
        <Typography color="textSecondary" sx={{ mt: 1.5 }}>
          {t(`${texts}.creationDate`)}{' '}
          {formatDateTime(email?.createdAt ?? openedAt, appConfig.dateTimeFormat)}
        </Typography>
      </DialogFrame>
      {dialog}
    </form>
  );
};
