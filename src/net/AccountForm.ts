import { storage } from '../engine/Storage';
import type { UiOf } from '../engine/ui/UiComponent';
import { knownPassword, madeAccounts } from './accounts';
import { accountIn, INPUTS, LAST_ACCOUNT_KEY, letBrowserFill, useAccount } from './accountInputs';
import type { LoginScene } from './LoginScene';
import { RegisterWindow } from './RegisterWindow';

/**
 * The login form. It offers the accounts with random names that this device has created. Another one of them appears
 * with each tap on `btn_other`.
 */
export class AccountForm {
  static readonly GAME_STORAGE_ACCOUNT = LAST_ACCOUNT_KEY;
  /** `autocomplete` value of the password field, with which browsers fill in a saved password. */
  static readonly GAME_STORAGE_PASSWORD = 'current-password';

  readonly registerWindow: RegisterWindow;

  constructor(
    private readonly mainUI: UiOf<'NewLogin/LoginMain'>,
    /** Called when the player has entered an account. */
    private readonly accountEntered: () => void,
    scene: LoginScene,
  ) {
    const registerWindow = new RegisterWindow(this, mainUI, accountEntered, scene);
    this.registerWindow = registerWindow;
    mainUI.getChild('btn_login').onClick(this, this.onClickLogin);
    mainUI.getChild('text_register').onClick(registerWindow, registerWindow.initRegisterUI);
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
    if (useAccount(this.mainUI, ...accountIn(this.mainUI))) this.accountEntered();
  }

  showAccount(account: string): void {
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

  /**
   * Fills the form with the next of the accounts that this device has created. After the last one follows the first.
   */
  private showNextMadeAccount(): void {
    const accounts = Object.keys(madeAccounts());
    const [shownAccount] = accountIn(this.mainUI);
    const next = accounts.indexOf(shownAccount) + 1;
    this.showAccount(accounts[next % accounts.length]);
  }
}
