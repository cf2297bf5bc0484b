/** AI commands: their chords, the text that they are to work on, their window, and the answer's way back. */
import type { Area } from '#main/area.ts';
import type { Expansion } from '#main/expansion.ts';
import type { RequestHandlers, SendHandlers } from '#main/handlers.ts';
import type { NativeHelper } from '#main/helper/nativeHelper.ts';
import type { PasteDoor } from '#main/paste/pasteDoor.ts';
import { showSystemNotification } from '#main/ports/notifications.ts';
import type { Program } from '#main/program.ts';
import type { AICommandWindowData, Id, SessionProfile } from '#shared/records.ts';
import { ENHANCE_ON_LINUX } from './chords.ts';
import { createCommandHotkeys } from './commandHotkeys.ts';
import { createCommandList } from './commandList.ts';
import { createCommandWindow } from './commandWindow.ts';
import { createCopySelectedText, type Selection } from './copySelectedText.ts';
import { createKeysReleased } from './keysReleased.ts';

interface Neighbours {
  door: PasteDoor;
  native: Pick<NativeHelper, 'on' | 'send'>;
}

export const joinAi = (program: Program, expansion: Expansion, { door, native }: Neighbours) => {
  const { platform } = process;
  const commands = createCommandList();
  const keysReleased = createKeysReleased({
    ...expansion,
    platform,
    letGoOfKeys: () => native.send('release-keys-for-paste'),
  });
  const window = createCommandWindow({
    ...program,
    platform,
    door,
    keysReleased,
    isForegroundTerminal: expansion.isForegroundTerminal,
    arrowsLeadToEnd: () => !expansion.arrowsIgnoreSelection() && !expansion.arrowsLeaveCell(),
    showNotification: showSystemNotification,
  });
  const copySelectedText = createCopySelectedText({
    ...expansion,
    platform,
    clipboard: program.clipboard,
    keysReleased,
  });
  let userId: Id | undefined;
  let seeded = false;

  /** What the window shows, as long as it is open. */
  let shown: { selection: Selection; isEnhance: boolean } | null = null;

  const openWith = async (data: Partial<AICommandWindowData> & { accelerator: string }) => {
    const isEnhance = data.fromAIEnhance === true;
    // Just closed, it may seem to have the keyboard for a moment more.
    const inOwnWindow = shown !== null && window.isInFront();
    let selection = await copySelectedText({ inOwnWindow, accelerator: data.accelerator });
    if (inOwnWindow && !selection.text) {
      // Pressed in the window, it means the same text. Where a command is being written, nothing is to begin anew.
      if (!shown || (isEnhance && shown.isEnhance)) return;
      selection = shown.selection;
    }
    shown = { selection, isEnhance };
    const { text, html, rtf } = selection;
    const texts = { selectedText: text, selectedHtml: html, selectedRtf: rtf };
    await window.open({ loading: !isEnhance, ...data, ...texts }, { again: inOwnWindow });
  };

  const hotkeys = createCommandHotkeys({
    platform,
    hotkeys: program.hotkeys,
    commands,
    runCommand(id, accelerator) {
      const command = commands.byId(id);
      if (!command) return;
      const { name, command: prompt, invokingImediately, billingType, modelTier } = command;
      void openWith({ id, name, command: prompt, invokingImediately, billingType, modelTier, accelerator });
    },
    runEnhance: (accelerator) => void openWith({ accelerator, fromAIEnhance: true }),
  });

  // Where the helper watches the keyboard, it knows this chord by itself.
  native.on('ai-enhance-down', () => hotkeys.enhancePressed(ENHANCE_ON_LINUX));

  /** An account without commands sends no list: the commands of the user before must not run at its cost. */
  const followAccount = ({ id, aiCommands }: SessionProfile) => {
    if (id !== undefined && String(id) !== String(userId)) {
      if (userId !== undefined) commands.clear();
      userId = id;
      seeded = false;
      hotkeys.bindCommands();
    }
    if (seeded || !aiCommands?.length) return;
    seeded = true;
    commands.replace(aiCommands);
  };

  const hideWindow = () => {
    shown = null;
    window.hide();
  };

  const requests = {
    requestAICommandWindow: (data) => window.open(data),
    mayInsertAICommandAnswer: window.mayInsert,
    expectAICommandText: window.expectText,
    pinAICommandWindow: ({ pinned }) => window.pin(pinned),
  } satisfies Partial<RequestHandlers>;

  const sends = {
    replaceAICommandList(list) {
      commands.replace(list);
      hotkeys.bindCommands();
    },
    upsertAICommandBinding(command) {
      commands.upsert(command);
      hotkeys.bindCommands();
    },
    removeAICommandBinding({ id }) {
      commands.remove(id);
      hotkeys.bindCommands();
    },
    hideAICommandWindow: hideWindow,
    pasteAICommandResult(answer) {
      shown = null;
      void window.paste(answer);
    },
    typeBehindMarkedText({ typed, wasLeft }) {
      const { selection } = shown ?? {};
      shown = null;
      if (selection) void window.typeBehind(selection, typed, wasLeft);
      else window.hide();
    },
  } satisfies Partial<SendHandlers>;

  return {
    requests,
    sends,
    switched(toggle) {
      hotkeys.switched(toggle);
      // Only a sign-out insists. The window holds a text of the user who leaves, on top of everything.
      if (toggle.force) hideWindow();
    },
    profileChanged(profile) {
      followAccount(profile);
      hotkeys.profileChanged(profile);
    },
  } satisfies Area;
};
