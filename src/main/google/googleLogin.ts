/** The window on Google's page, in which the user signs in. It is closed as soon as it has answered. */
import type { notify } from '#main/pages.ts';
import type { OpenSignInWindow, SignInWindow } from '#main/ports/signInWindow.ts';
import { googleAnswer } from './googleAnswer.ts';

const LOOK_EVERY_MS = 500;
const CLOSE_AFTER_MS = 100;

interface Needs {
  openWindow: OpenSignInWindow;
  /** Whether the dashboard is there to hear of the outcome. */
  isHeard(): boolean;
  notify: typeof notify;
}

export const createGoogleLogin = ({ openWindow, isHeard, notify }: Needs) => {
  let close = () => {};

  const open = async (address: string): Promise<void> => {
    if (!address) throw new Error('OAuth URL is required');
    close();
    let answered = false;
    let isClosed = false;
    let closing: NodeJS.Timeout | undefined;

    /** Answers whether the address was Google's answer; the page behind it is never needed. */
    const look = (visited: string): boolean => {
      const answer = googleAnswer(address, visited);
      if (!answer || answered) return Boolean(answer);
      if (typeof answer === 'object') {
        if (!isHeard()) return true;
        answered = true;
        clearInterval(timer);
        notify('MainWindow', 'GoogleLoginOutcome', answer);
        closing = setTimeout(window.close, CLOSE_AFTER_MS);
        return true;
      }
      if (answer === 'damaged')
        notify('MainWindow', 'GoogleLoginOutcome', { error: 'Failed to process callback' });
      window.close();
      return true;
    };

    const window: SignInWindow = openWindow({
      visits: look,
      closed() {
        isClosed = true;
        clearInterval(timer);
        clearTimeout(closing);
        if (!answered && isHeard()) notify('MainWindow', 'GoogleLoginCancelled');
      },
    });
    const timer = setInterval(() => look(window.address()), LOOK_EVERY_MS);
    close = window.close;

    try {
      await window.load(address);
    } catch (error) {
      // Google may answer at once, and its answer is never loaded; or the user has left before the page was there.
      if (answered || isClosed) return;
      window.close();
      throw error;
    }
  };
  return { open, close: () => close() };
};
