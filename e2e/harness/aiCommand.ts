import type { Client } from '#service/testing/client.ts';

/** For xdotool. */
export const CORRECTION_KEYS = 'ctrl+shift+k';

/** An AI command that replaces the marked text at once. The program learns it when it next loads the account. */
export const saveCorrection = async (client: Client): Promise<void> => {
  const reply = await client.post('/secured/ai/commands', {
    name: 'Correct',
    command: 'Correct the spelling',
    keybind: 'CommandOrControl+Shift+K',
    invokingImediately: true,
  });
  if (reply.status >= 300) throw new Error(`The service refused the command: ${JSON.stringify(reply.body)}`);
};
