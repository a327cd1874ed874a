import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { prompt } from '../core/prompt';
import { TemplateReader } from '../core/TemplateReader';
import type { TextId } from '../core/texts';
import { Callback } from '../engine/Callback';
import { storage } from '../engine/Storage';
import type { UiComponent, UiOf } from '../engine/ui/UiComponent';
import { ResourcesManager } from '../ui/framework/ResourcesManager';
import { keepMadeAccount, knownPassword, madeAccounts, madePassword, takeTyped } from './accounts';
import { LoginLogic } from './LoginLogic';
import type { LoginScene } from './LoginScene';
import { PlayerLoginData } from './PlayerLoginData';
import { MessageBoxKind } from '../core/MessageBoxKind';

const INPUTS = ['text_input_name', 'text_input_code'] as const;
const ENTER_ACCOUNT_TEXT = 1106024;
const ENTER_PASSWORD_TEXT = 1106141;
const YOUR_ACCOUNT_TEXT = 1106137;
const YOUR_ACCOUNT_IS_NOT_KEPT_TEXT = 1106151;

/**
 * The login form, and the window that creates a new account: with a chosen name and password, or with random ones. Both
 * begin the login by `useAccount`. Accounts with random names are stored on this device, and the form offers them
 * again.
 */
export class AccountForm {
  static readonly GAME_STORAGE_ACCOUNT = 'GAME_ACCOUNT';
  /** `autocomplete` value of the password field, with which browsers fill in a saved password. */
  static readonly GAME_STORAGE_PASSWORD = 'current-password';

  registerUI: UiOf<'NewLogin/Register'> | null = null;

  constructor(
    private readonly mainUI: UiOf<'NewLogin/LoginMain'>,
    /** Called when the player has entered an account. */
    private readonly accountEntered: () => void,
    private readonly scene: LoginScene,
  ) {
    mainUI.getChild('btn_login').onClick(this, this.onClickLogin);
    mainUI.getChild('text_register').onClick(this, this.initRegisterUI);
    mainUI.getChild('btn_other').onClick(this, this.showNextMadeAccount);
    mainUI.getChild('text_input_name').on('change', this, this.offerMadeAccounts);
    for (const name of INPUTS) mainUI.getChild(name).on('enter', this, this.onClickLogin);
    letBrowserFill(mainUI, AccountForm.GAME_STORAGE_PASSWORD);
  }

  /** Fills the form with the account that was used last on this device. */
  fill(): void {
    const account = storage.getText(AccountForm.GAME_STORAGE_ACCOUNT);
    if (account) this.showAccount(account);
  }

  private onClickLogin(): void {
    if (this.useAccount(...accountIn(this.mainUI))) this.accountEntered();
  }

  // Window to create a new account

  /** Opens the window to create a new account, with the name that the player has typed into the login form. */
  private initRegisterUI(): void {
    this.registerUI ??= this.createRegisterWindow();
    const view = this.registerUI;
    if (!view) return;
    view.getChild('text_next').text = '';
    const [typedName] = accountIn(this.mainUI);
    // The name of an existing account is of no use here. An earlier input stays.
    if (!wasCreatedHere(typedName)) view.getChild('text_input_name').text ||= typedName;
    view.visible = true;
    this.scene.showMask();
  }

  /** Creates the window for new accounts: with a chosen name and password, or with random ones. */
  private createRegisterWindow(): UiOf<'NewLogin/Register'> | null {
    const view = this.scene.show('Register') as UiOf<'NewLogin/Register'> | null;
    if (!view) return null;
    // A click on the window must not reach the dark layer behind it, because a click on this layer closes the window.
    view.onClick(this, (event?: { stop(): void }) => event?.stop());
    view.getChild('btn_left').onClick(this, this.onQuickRegister);
    view.getChild('btn_right').onClick(this, this.onClickRegister);
    view.getChild('com_window').findChild('btn_close')?.onClick(this, this.onClickCloseRegisterUI);
    for (const name of INPUTS) view.getChild(name).on('enter', this, this.onClickRegister);
    letBrowserFill(view, 'new-password');
    return view;
  }

  /** Creates an account with a random number as its name and a random password. */
  private onQuickRegister(): void {
    const account = String(10_000_000 + Math.floor(Math.random() * 90_000_000)); // Eight digits.
    const password = getRandomName(8);
    // Saves the account before the message box opens, because phones may discard the page while the player notes name
    // and password elsewhere.
    const isKept = keepMadeAccount(account, password);
    // The login form suggests this account from now on, unless another one was used on this device.
    if (!storage.getText(AccountForm.GAME_STORAGE_ACCOUNT)) storage.setText(AccountForm.GAME_STORAGE_ACCOUNT, account);
    this.showAccount(account);
    this.onClickCloseRegisterUI();
    // Shows name and password, because both are random and the player must note them.
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      content: TemplateReader.getLanguageById2(
        isKept ? YOUR_ACCOUNT_TEXT : YOUR_ACCOUNT_IS_NOT_KEPT_TEXT,
        account,
        password,
      ),
      okHandler: Callback.of(this, this.useAccount, [account, password]),
      cantClose: true,
    });
  }

  /** Creates an account with the name and password that the player has typed. */
  private onClickRegister(): void {
    const [account, password] = accountIn(this.registerUI!);
    if (!this.useAccount(account, password, { isNew: true })) return;
    this.onClickCloseRegisterUI();
    this.accountEntered();
  }

  onClickCloseRegisterUI(): void {
    if (this.registerUI) this.registerUI.visible = false;
    this.mainUI.getChild('img_grey').visible = false;
  }

  // Filling in and submitting the account forms

  private showAccount(account: string): void {
    this.mainUI.getChild('text_input_name').text = account;
    this.mainUI.getChild('text_input_code').text = knownPassword(account);
    this.offerMadeAccounts();
  }

  /** Shows `btn_other` if this device has created accounts other than the one in the form. */
  private offerMadeAccounts(): void {
    const [shownAccount] = accountIn(this.mainUI);
    const hasOthers = Object.keys(madeAccounts()).some((account) => account !== shownAccount);
    this.mainUI.getChild('btn_other').visible = hasOthers;
  }

  /** Fills the form with the next of the accounts that this device has created. After the last one follows the first. */
  private showNextMadeAccount(): void {
    const accounts = Object.keys(madeAccounts());
    const [shownAccount] = accountIn(this.mainUI);
    const next = accounts.indexOf(shownAccount) + 1;
    this.showAccount(accounts[next % accounts.length]);
  }

  /**
   * Begins the login with an account from a form. Returns false and shows a message if name or password is missing.
   * `isNew`: the player has just chosen the account's name, so the server must create the account.
   */
  private useAccount(account: string, typedPassword: string, { isNew = false } = {}): boolean {
    const problem = problemOf(account, typedPassword);
    // The text appears as a floating line, or in the form while package `Common` is not loaded.
    const canFloat = ResourcesManager.AlreadyLoadedUI.get('Common');
    if (problem && canFloat) prompt(problem);
    this.visibleForm.findChild('text_next')!.text = problem && !canFloat ? TemplateReader.getLanguageById(problem) : '';
    if (problem) return false;

    storage.setText(AccountForm.GAME_STORAGE_ACCOUNT, account);
    // Browsers offer to save the password when its form is submitted.
    this.visibleForm.findChild('text_input_code')!.submit();
    const { password, isKnown } = takeTyped(account, typedPassword, isNew);
    const login = new PlayerLoginData(account, password);
    // Otherwise the server would create a new account for a mistyped name.
    login.isKnown = isKnown;
    LoginLogic.sendGetLoginInfoMsg(login);
    return true;
  }

  /** The window for new accounts if it is open, otherwise the login form. */
  private get visibleForm(): UiComponent {
    return this.registerUI?.visible ? this.registerUI : this.mainUI;
  }
}

/** Whether this device has created the account with a random password, which it has stored. */
const wasCreatedHere = (account: string): boolean => !!madePassword(account);

const accountIn = (form: UiComponent): [account: string, password: string] => [
  form.findChild('text_input_name')!.text,
  form.findChild('text_input_code')!.text,
];

/** Returns the text that asks for a missing name or password, or null if both are there. */
function problemOf(account: string, password: string): TextId | null {
  if (!account.trim()) return ENTER_ACCOUNT_TEXT;
  // An account without a password would be open to everyone.
  return password ? null : ENTER_PASSWORD_TEXT;
}

/** Lets the browser offer saved accounts, or a new password for a new account. */
function letBrowserFill(form: UiComponent, password: 'current-password' | 'new-password'): void {
  form.findChild('text_input_name')!.autocomplete = 'username';
  form.findChild('text_input_code')!.autocomplete = password;
}

/** Returns `count` random letters for a password. */
function getRandomName(count: number): string {
  const numbers = crypto.getRandomValues(new Uint32Array(count));
  return Array.from(numbers, (number) => String.fromCharCode(66 + (number % 25))).join('');
}
