import type { Theme } from '#shared/records.ts';
import { edit } from '../accountEdits.ts';
import { type ActionType, actionTypes } from '../actionTypes.ts';
import { apiClient } from '../apiClient.ts';
import type { AppAction } from '../slices/slice.ts';
import type { AppThunk } from '../store.ts';
import { keepUntilSent } from '../unsentAnswers.ts';

const setter =
  <Value>(type: ActionType) =>
  (payload: Value): AppAction => ({ type, payload });

const setLocale = setter<string>(actionTypes.SET_LOCALE);
const setTheme = setter<Theme>(actionTypes.THEME);

export const settingsActions = {
  setLogoBg: setter<string>(actionTypes.LOGO_BG),
  setNavbarBg: setter<string>(actionTypes.NAVBAR_BG),
  setSidebarBg: setter<string>(actionTypes.SIDEBAR_BG),
  setTheme,
  setDir: setter<string>(actionTypes.DIRECTION),
  setSidebarPos: setter<string>(actionTypes.SIDEBAR_POSITION),
  setHeaderPos: setter<string>(actionTypes.HEADER_POSITION),
  setLayout: setter<string>(actionTypes.LAYOUT),
  setSidebarType: setter<string>(actionTypes.SIDEBAR_TYPE),
  setWhisperEnabledStatus: setter<boolean>(actionTypes.SET_WHISPER_ENABLED_STATUS),
  setLocale,

  /** The system shows other colours now; whoever has chosen their own keeps them. */
  followSystemTheme:
    (theme: Theme): AppThunk =>
    async (dispatch, getState) => {
      if (getState().usersReducer.user?.isSystemTheme) dispatch(setTheme(theme));
    },

  /** The window changes its language whether or not the account can be told. */
  setLocaleAndSave:
    (code: string): AppThunk =>
    async (dispatch, getState) => {
      dispatch(setLocale(code));
      const id = getState().usersReducer.user?.id;
      if (!id) return;
      const request = apiClient.patch(`/secured/users/${id}`, { language: code });
      await edit(keepUntilSent(id, { language: code }, request)).catch(() => undefined);
    },
};
