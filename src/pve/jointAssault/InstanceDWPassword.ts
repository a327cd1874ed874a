import { TemplateReader } from '../../core/TemplateReader';
import { QF_Window } from '../../ui/framework/QF_Window';
import { InstanceDWLogic } from './InstanceDWLogic';
import { type InstanceDWPasswordParam, PasswordUse } from './InstanceDWPasswordParam';

const TEAM_PASSWORD_TEXT = 905032;
const UP_TO_SIX_TEXT = 905035;
const JOIN_TEAM_OF_TEXT = 905030;
const PASSWORD_TEXT = 905031;

/** Asks for the password of a room: for a new room, to join one, or to change it. */
export class InstanceDWPassword extends QF_Window<'Common/Win2_InputMBox2'> {
  private record!: InstanceDWPasswordParam;

  constructor() {
    super('Common/Win2_InputMBox2');
    const { view } = this;
    view.getChild('btn_ok').onClick(this, this.confirm);
    view.getChild('btn_cancel').onClick(this, this.closeInterface);
  }

  /**
   * Asks for the password of a new room, of the player's own room or of a room to join. A room without a password is
   * joined at once.
   */
  override onDisplay(record: InstanceDWPasswordParam): boolean {
    this.record = record;
    const { type, roomData } = record;
    const isJoining = type === PasswordUse.JOIN;
    const currentPassword = roomData?.password ?? '';
    this.input.text = type === PasswordUse.CHANGE ? currentPassword : '';
    if (isJoining && !currentPassword) {
      this.send('');
      return false;
    }
    super.onDisplay(record);
    const leader = roomData?.aryPlayer[0];
    this.setTitle({
      strTitle: isJoining
        ? TemplateReader.getLanguageById2(JOIN_TEAM_OF_TEXT, leader?.name)
        : TemplateReader.getLanguageById(TEAM_PASSWORD_TEXT),
    });
    this.view.getChild('text_title').text = TemplateReader.getLanguageById(isJoining ? PASSWORD_TEXT : UP_TO_SIX_TEXT);
    return true;
  }

  private confirm(): void {
    this.send(this.input.text.trim());
    this.closeInterface();
  }

  /** Creates or joins a room with the password, or changes it for the player's own room. */
  private send(password: string): void {
    const { type, passID, roomData } = this.record;
    if (type === PasswordUse.CREATE) InstanceDWLogic.sendCreateRoom(passID, password);
    else if (type === PasswordUse.CHANGE) InstanceDWLogic.sendPassword(password);
    else if (roomData) InstanceDWLogic.sendAddRoom(roomData.roomUID, password);
  }

  private get input() {
    return this.view.getChild('text_input').getChild('title');
  }
}
