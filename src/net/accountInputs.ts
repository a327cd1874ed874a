import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { storage } from '../engine/Storage';
import type { UiComponent } from '../engine/ui/UiComponent';
import { ResourcesManager } from '../ui/framework/ResourcesManager';
import { takeTyped } from './accounts';
import { LoginLogic } from './LoginLogic';
import { PlayerLoginData } from './PlayerLoginData';

// The inputs for name and password. The login form and the window for new accounts both have them, and both begin the
// login by `useAccount`.

/** Children of both forms. */
export const INPUTS = ['text_input_name', 'text_input_code'] as const;
/** Key in the storage of this device: the account that was used last. */
export const LAST_ACCOUNT_KEY = 'GAME_ACCOUNT';
const ENTER_ACCOUNT_TEXT = 1106024;
const ENTER_PASSWORD_TEXT = 1106141;

export const accountIn = (form: UiComponent): [account: string, password: string] => [
  form.findChild('text_input_name')!.text,
  form.findChild('text_input_code')!.text,
];

/** Lets the browser offer saved accounts, or a new password for a new account. */
export function letBrowserFill(form: UiComponent, password: 'current-password' | 'new-password'): void {
  form.findChild('text_input_name')!.autocomplete = 'username';
  form.findChild('text_input_code')!.autocomplete = password;
}

/**
 * Begins the login with an account from a form. Returns false and shows a message if name or password is missing.
 * `isNew`: the player has just chosen the account's name, so the server must create the account.
 */
export function useAccount(form: UiComponent, account: string, typedPassword: string, { isNew = false } = {}): boolean {
  const problem = problemOf(account, typedPassword);
  // The text appears as a floating line, or in the form while package `Common` is not loaded.
  const canFloat = ResourcesManager.AlreadyLoadedUI.get('Common');
  if (problem && canFloat) prompt(problem);
  form.findChild('text_next')!.text = problem && !canFloat ? TemplateReader.getLanguageById(problem) : '';
  if (problem) return false;

  storage.setText(LAST_ACCOUNT_KEY, account);
  // Browsers offer to save the password when its form is submitted.
  form.findChild('text_input_code')!.submit();
  const { password, isKnown } = takeTyped(account, typedPassword, isNew);
  const login = new PlayerLoginData(account, password);
  // Otherwise the server would create a new account for a mistyped name.
  login.isKnown = isKnown;
  LoginLogic.sendGetLoginInfoMsg(login);
  return true;
}

/** Returns the text that asks for a missing name or password, or null if both are there. */
function problemOf(account: string, password: string): TextId | null {
  if (!account.trim()) return ENTER_ACCOUNT_TEXT;
  // An account without a password would be open to everyone.
  return password ? null : ENTER_PASSWORD_TEXT;
}
