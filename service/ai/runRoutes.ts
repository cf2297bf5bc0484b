import { z } from 'zod';
import { readBody } from '../http/readBody.ts';
import { type Route, type SignedInCall, user } from '../http/route.ts';
import { outsideFailed } from '../outside/callOutside.ts';
import { needOutside } from '../outside/needOutside.ts';
import type { OutsideSettings } from '../outside/outsideSettings.ts';
import { plainText } from '../plainText.ts';
import { refuseBanned } from './aiBan.ts';
import { askModel, type ModelAnswer } from './askModel.ts';
import { bareAnswer, withEndsOf } from './bareAnswer.ts';
import { type Pool, poolFor, type Run, settleFailure, settleRun, whileAffordable } from './credits.ts';
import { chatMessages, commandMessages } from './prompts.ts';
import { answeredSegments, textOfSegments, withoutMarkers } from './segments.ts';

/** Far more than the windows send: 60,000 characters of a marked text, 100,000 of a snippet with its markup. */
const material = z.string().max(1_000_000).default('');
const instruction = z.string().trim().min(1).max(20_000);
const billingType = z.enum(['user', 'company']).optional().catch(undefined);

const commandBody = z.object({
  command: instruction,
  content: material,
  useSegmentation: z.boolean().default(false),
  billingType,
  modelTier: z.enum(['rapid', 'balanced']).catch('rapid'),
  commandSource: z.enum(['saved', 'enhance']).nullish().catch(null),
  commandName: z.string().optional().catch(undefined),
  type: z.string().optional().catch(undefined),
  uiLanguage: z.string().max(35).optional().catch(undefined),
});

const chatBody = z.object({
  message: instruction,
  system: z.string().max(20_000).default(''),
  content: material,
  lastUserMessage: z.string().max(20_000).optional(),
  editorType: z.enum(['text', 'code', 'terminal']).catch('text'),
  messageIndex: z.number().optional(),
  effort: z.string().optional(),
  billingType,
  uiLanguage: z.string().max(35).optional().catch(undefined),
});

const CREDITS_A_WORD = 0.075;

const wordsIn = (text: string) => text.split(/\s+/).filter(Boolean).length;

const priceOf = (words: number, noChanges: boolean) => (noChanges ? 1 : Math.max(1, words * CREDITS_A_WORD));

interface Result {
  answer: ModelAnswer;
  /** The answer as its reader sees it: it is paid by the word. */
  plain: string;
  noChanges: boolean;
}

/** Refuses accounts that may not use AI, and servers that have none. */
export const aiSettingsFor = ({ service, caller }: SignedInCall): OutsideSettings['ai'] => {
  const settings = needOutside(service, 'ai', caller.accountId);
  refuseBanned(service, caller.accountId);
  return settings;
};

/** A run without a result costs nothing, and is listed all the same. */
const settle = async <Found extends Result>(
  call: SignedInCall,
  pool: Pool,
  run: Omit<Run, 'status'>,
  work: () => Promise<Found>,
) => {
  const { service, hungUp } = call;
  let found: Found;
  try {
    found = await work();
    if (hungUp.aborted) throw outsideFailed('Nobody waits for this answer any more.');
  } catch (error) {
    settleFailure(call, pool, 'ai', run, error);
    throw error;
  }
  const words = wordsIn(found.plain);
  const { charged, left } = settleRun(
    service,
    pool,
    'ai',
    { ...run, status: 'completed', model: found.answer.model, wordCount: words },
    priceOf(words, found.noChanges),
  );
  return {
    found,
    answer: {
      credits_charged: charged,
      credits_left: { ai: left },
      company: pool.owner === 'company',
      truncated: found.answer.truncated,
      model: found.answer.model,
    },
  };
};

/** Few answers cost more; how long one gets shows only at its end. */
const USUAL_PRICE = 25;

interface Order extends Omit<Run, 'status'> {
  billing: 'user' | 'company' | undefined;
  /** What the run is to work on. */
  text: string;
}

/** Everything around a run: who may, who pays, what is listed. */
const runFor = async <Found extends Result>(
  call: SignedInCall,
  { billing, text, ...run }: Order,
  work: (settings: OutsideSettings['ai']) => Promise<Found>,
) => {
  const { service, caller } = call;
  const settings = aiSettingsFor(call);
  const pool = poolFor(service, caller.accountId, billing);
  const price = Math.max(USUAL_PRICE, priceOf(wordsIn(text), false));
  return whileAffordable(service, pool, 'ai', price, () => settle(call, pool, run, () => work(settings)));
};

/** The windows wait for 185 s in all: a model that takes its time is asked once. */
const QUICK_MS = 60_000;

const runCommand = async (call: SignedInCall) => {
  const body = readBody(commandBody, call.body);
  const { command, content: text, useSegmentation } = body;
  const ask = (settings: OutsideSettings['ai'], segmented: boolean, again = false) =>
    askModel({
      settings,
      tier: body.modelTier,
      messages: commandMessages({ command, text, segmented, again }),
      hungUp: call.hungUp,
    });

  const work = async (settings: OutsideSettings['ai']) => {
    const started = performance.now();
    let answer = await ask(settings, useSegmentation);
    if (!useSegmentation) {
      const content = withEndsOf(text, bareAnswer(answer.text, text));
      return { answer, content, plain: content, noChanges: content === text };
    }
    let segments = answeredSegments(text, answer.text);
    if (!segments && !answer.truncated && performance.now() - started < QUICK_MS) {
      const first = answer;
      // It has the words, if not the formatting.
      answer = await ask(settings, true, true).catch(() => first);
      segments = answeredSegments(text, answer.text);
    }
    const content = segments ?? withoutMarkers(text, bareAnswer(answer.text));
    return {
      answer,
      content,
      plain: segments ? textOfSegments(segments) : content,
      noChanges: segments === text,
    };
  };

  const { found, answer } = await runFor(
    call,
    {
      featureType: 'ai_command',
      billing: body.billingType,
      text,
      commandSource: body.commandSource,
      commandName: body.commandName,
      commandText: command,
      language: body.uiLanguage,
    },
    work,
  );
  const { content, plain, noChanges } = found;
  return { content, plain, ...answer, no_changes: noChanges, output_mode: body.type ?? 'text' };
};

const chat = async (call: SignedInCall) => {
  const body = readBody(chatBody, call.body);
  const { content: text, editorType: type, messageIndex } = body;
  const { found, answer } = await runFor(
    call,
    { featureType: 'ai_chat', billing: body.billingType, text, language: body.uiLanguage },
    async (settings) => {
      const reply = await askModel({
        settings,
        tier: 'rapid',
        messages: chatMessages({
          message: body.message,
          lastMessage: body.lastUserMessage,
          about: body.system,
          text,
          type,
          thorough: body.effort === 'medium',
        }),
        hungUp: call.hungUp,
      });
      const content = bareAnswer(reply.text, text);
      return {
        answer: reply,
        content,
        plain: type === 'text' ? plainText(content) : content,
        noChanges: false,
      };
    },
  );
  return {
    content: found.content,
    chat_message: '',
    ...answer,
    ...(messageIndex === undefined ? {} : { messageIndex }),
  };
};

export const runRoutes: Route[] = [
  user('POST /secured/ai/run-command', runCommand),
  user('POST /secured/ai/chat', chat),
];
