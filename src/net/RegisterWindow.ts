import { MessageBoxKind } from '../core/MessageBoxKind';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { TemplateReader } from '../core/TemplateReader';
import { Callback } from '../engine/Callback';
import { storage } from '../engine/Storage';
import type { UiOf } from '../engine/ui/UiComponent';
import { accountIn, INPUTS, LAST_ACCOUNT_KEY, letBrowserFill, useAccount } from './accountInputs';
import type { AccountForm } from './AccountForm';
import { keepMadeAccount, madePassword } from './accounts';
import type { LoginScene } from './LoginScene';

const YOUR_ACCOUNT_TEXT = 1106137;
const YOUR_ACCOUNT_IS_NOT_KEPT_TEXT = 1106151;

/** Window over the login form that creates a new account: with a chosen name and password, or with random ones. */
export class RegisterWindow {
  /** Null until the window opens for the first time. */
  registerUI: UiOf<'NewLogin/Register'> | null = null;

  constructor(
    private readonly loginForm: AccountForm,
    private readonly mainUI: UiOf<'NewLogin/LoginMain'>,
    /** Called when the player has entered an account. */
    private readonly accountEntered: () => void,
    private readonly scene: LoginScene,
  ) {}

  /** Opens the window to create a new account, with the name that the player has typed into the login form. */
  initRegisterUI(): void {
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
    if (!storage.getText(LAST_ACCOUNT_KEY)) storage.setText(LAST_ACCOUNT_KEY, account);
    this.loginForm.showAccount(account);
    this.onClickCloseRegisterUI();
    // Shows name and password, because both are random and the player must note them.
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.NOTICE,
      content: TemplateReader.getLanguageById2(
        isKept ? YOUR_ACCOUNT_TEXT : YOUR_ACCOUNT_IS_NOT_KEPT_TEXT,
        account,
        password,
      ),
      okHandler: Callback.of(null, useAccount, [this.mainUI, account, password]),
      cantClose: true,
    });
  }

  /** Creates an account with the name and password that the player has typed. */
  private onClickRegister(): void {
    const view = this.registerUI!;
    const [account, password] = accountIn(view);
    if (!useAccount(view, account, password, { isNew: true })) return;
    this.onClickCloseRegisterUI();
    this.accountEntered();
  }

  onClickCloseRegisterUI(): void {
    if (this.registerUI) this.registerUI.visible = false;
    this.mainUI.getChild('img_grey').visible = false;
  }
}

/** Whether this device has created the account with a random password, which it has stored. */
const wasCreatedHere = (account: string): boolean => !!madePassword(account);

/** Returns `count` random letters for a password. */
function getRandomName(count: number): string {
  const numbers = crypto.getRandomValues(new Uint32Array(count));
  return Array.from(numbers, (number) => String.fromCharCode(66 + (number % 25))).join('');
}
