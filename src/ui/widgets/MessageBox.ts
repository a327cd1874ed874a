import type { MessageBoxID } from '../../core/MessageBoxID';

export class MessageBox {
  static clearData(): void {}

  static clearAllMessageBox(): void {}

  static IsShowByPopupID(_popupId: MessageBoxID | number): boolean {
    return false;
  }
}
