/** What each further step says: paragraphs of texts, some of them bold, and the keys between them. */
import type { TextIn } from '#shared/translationTable.ts';
import type { TutorialStepId } from '#shared/tutorial/tracks.ts';

type Name = TextIn<'tutorialModal'>;
export type Piece = Name | { bold: Name } | { keys: 'quickAccess' | 'preview' };
export type Paragraph = readonly Piece[];

export interface FeatureText {
  title: Paragraph;
  body: readonly Paragraph[];
  list?: readonly Paragraph[];
  listTitle?: Name;
  /** What the user can try at once. */
  turn?: readonly Paragraph[];
}

export const FEATURE_TEXTS: Partial<Record<TutorialStepId, FeatureText>> = {
  importLibrary: {
    title: ['importLibrary.title'],
    body: [['importLibrary.desc1'], ['importLibrary.desc2']],
  },
  aiChat: {
    title: ['aiChat.title'],
    body: [['aiChat.desc']],
    list: [
      ['aiChat.li1', { bold: 'aiChat.li1Highlight' }, 'aiChat.li1After'],
      ['aiChat.li2'],
      ['aiChat.li3'],
    ],
  },
  segmentedPaste: {
    title: ['segmentedPaste.title'],
    body: [['segmentedPaste.desc1'], ['segmentedPaste.desc2']],
    listTitle: 'segmentedPaste.exampleTitle',
    list: [['segmentedPaste.li1'], ['segmentedPaste.li2'], ['segmentedPaste.li3']],
  },
  triggers: {
    title: ['triggers.title'],
    body: [
      ['triggers.desc1'],
      ['triggers.desc2'],
      ['triggers.desc3'],
      ['triggers.desc4Before', { bold: 'triggers.desc4Highlight' }, 'triggers.desc4After'],
    ],
  },
  replacements: {
    title: ['replacements.title'],
    body: [
      ['replacements.desc1Before', { bold: 'replacements.desc1Highlight' }, 'replacements.desc1After'],
      ['replacements.desc2'],
      ['replacements.desc3Before', { bold: 'replacements.desc3Highlight' }, 'replacements.desc3After'],
      ['replacements.desc4'],
    ],
  },
  quickAccess: {
    title: ['quickAccess.title', 'quickAccess.titleHighlight'],
    body: [
      ['quickAccess.desc1Before', { bold: 'quickAccess.desc1Highlight' }, 'quickAccess.desc1After'],
      ['quickAccess.desc2Before', { keys: 'quickAccess' }, 'quickAccess.desc2After'],
      ['quickAccess.desc3'],
      ['quickAccess.desc4'],
    ],
    turn: [
      ['quickAccess.instruction1Before', { keys: 'quickAccess' }, 'quickAccess.instruction1After'],
      ['quickAccess.instruction2'],
    ],
  },
  aiCommands: {
    title: ['aiCommands.title'],
    body: [['aiCommands.desc1'], ['aiCommands.desc2']],
  },
  aiEnhance: {
    title: ['aiEnhance.title'],
    body: [['aiEnhance.desc']],
    list: [['aiEnhance.li1'], ['aiEnhance.li2'], ['aiEnhance.li3']],
  },
  teams: {
    title: ['teams.title'],
    body: [
      ['teams.desc1'],
      ['teams.desc2Before', { bold: 'teams.desc2Highlight' }, 'teams.desc2After'],
      ['teams.desc3'],
      ['teams.desc4'],
      ['teams.desc5Before', { bold: 'teams.desc5Highlight' }, 'teams.desc5After'],
    ],
  },
  previewResources: {
    title: ['previewResources.title'],
    body: [
      [
        'previewResources.desc1Before',
        { bold: 'previewResources.desc1Highlight' },
        'previewResources.desc1After',
      ],
      ['previewResources.desc2'],
      ['previewResources.desc3'],
      ['previewResources.desc4'],
    ],
    turn: [
      ['previewResources.instruction1Before', { keys: 'preview' }, 'previewResources.instruction1After'],
      ['previewResources.instruction2'],
    ],
  },
  referFriend: {
    title: ['referFriend.title'],
    body: [
      ['referFriend.desc1'],
      ['referFriend.desc2'],
      ['referFriend.desc3Before', { bold: 'referFriend.desc3Highlight' }, 'referFriend.desc3After'],
      ['referFriend.desc4'],
    ],
  },
};
