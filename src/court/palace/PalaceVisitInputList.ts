import type { ComPublicData } from '../../core/ComPublicData';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { GameLocalStorage } from '../../core/GameLocalStorage';
import { numberSetting } from '../../core/numberSetting';
import { prompt } from '../../core/prompt';
import { Setting } from '../../core/settings';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { offerFavour } from '../favours';
import { PalaceData } from '../PalaceData';
import { graceCandidates, type OfficerInfo } from './candidates';

type Row = UiOf<'Palace/favour_row'>;

const RAISES_RANK_TEXT = 1106064;
const A_DAY_TEXT = 1106065;
const MESSAGES_FIRST_TEXT = 1106066;
const NAME_AND_RESPECTS_TEXT = 1106086;
const NOBODY_TEXT = 1106054;
/** Milliseconds in which an officer's message scrolls through its row, and the pause before it starts. */
const MESSAGE_SCROLL_MS = 5000;
const MESSAGE_DELAY_MS = 100;
const LETTER_WIDTH = 20;

/** List in which the king chooses an officer to favour, that is, to raise by one rank. */
export class PalaceVisitInputList extends QF_Window<'Palace/win_king_gift'> {
  private officers: OfficerInfo[] = [];
  /** When the king last opened this list, in milliseconds. */
  private lastOpened = 0;
  /** Text of the last search. */
  private searchText = '';

  constructor() {
    super('Palace/win_king_gift');
    const { view } = this;
    view.getChild('lis_player_info').setRenderer(this, this.drawOfficer);
    for (const name of ['btn_player', 'btn_worship', 'btn_found'] as const)
      view.getChild(name).onClick(this, this.search);
    view.getChild('btn_gift').onClick(this, this.favourChosen);
    const help = [
      TemplateReader.getLanguageById(RAISES_RANK_TEXT),
      TemplateReader.getLanguageById2(A_DAY_TEXT, numberSetting(Setting.FAVOURS_A_DAY)),
      TemplateReader.getLanguageById(MESSAGES_FIRST_TEXT),
    ];
    const lines = view.getChild('lis_info');
    lines.setRenderer(this, (index: number, line: UiOf<'Palace/info_line'>) => {
      line.getChild('title').text = help[index];
    });
    lines.numItems = help.length;
  }

  /** Lists all officers. Messages that have arrived since the king last opened this window are marked as new. */
  override onDisplay(record: ComPublicData | null = null): boolean {
    super.onDisplay(record);
    const { view } = this;
    view.getChild('text_mail_title_value').text = this.searchText = '';
    // At first, sort by the latest messages (`btn_player`) and not by respects (`btn_worship`).
    view.getChild('btn_player').selected = true;
    view.getChild('btn_worship').selected = false;
    const openedKey = SysGameConfig.GAME_STORAGE_PALACE_VISIT_LIST_TIME;
    this.lastOpened = Number(GameLocalStorage.getItem(openedKey));
    GameLocalStorage.setItem(openedKey, Math.floor(1000 * CharData.time));
    this.update();
    GameEventManager.on(GameEventType.PALACE_VISIT_UPDATE, this, this.update);
    // The button that opens this window no longer announces new messages.
    GameEventManager.event(GameEventType.PALACE_VISIT_LIST_UPDATE);
    return true;
  }

  override onHide(): void {
    super.onHide();
    const list = this.view.getChild('lis_player_info');
    list.clearSelection();
    list.numItems = 0;
  }

  private update(): void {
    this.updateOfficers();
    this.view.getChild('text_num').text = TemplateReader.getLanguageById2(
      Text.FAVOURS_LEFT,
      PalaceData.inst.GraceData.getSurplusGraceValue(),
    );
  }

  private get selectedOfficer(): OfficerInfo | undefined {
    return this.officers[this.view.getChild('lis_player_info').selectedIndex];
  }

  /** Lists the officers in the chosen order. The selected officer stays selected unless he has been favoured today. */
  private updateOfficers(): void {
    const { view, searchText: searched } = this;
    const selectedUid = this.selectedOfficer?.playerUid;
    this.officers = graceCandidates(searched, {
      byMessage: view.getChild('btn_player').selected,
      byRespect: view.getChild('btn_worship').selected,
    });
    const list = view.getChild('lis_player_info');
    list.numItems = this.officers.length;
    list.selectedIndex = this.officers.findIndex(
      ({ playerUid }) => playerUid === selectedUid && !PalaceData.inst.GraceData.isFavouredToday(playerUid),
    );
    const hasKingNoOfficers = !this.officers.length && !searched;
    view.setPage('c_info', hasKingNoOfficers);
  }

  private search(): void {
    this.searchText = this.view.getChild('text_mail_title_value').text;
    this.updateOfficers();
    if (this.searchText && !this.officers.length) prompt(NOBODY_TEXT);
  }

  /**
   * Shows an officer, how often he has paid his respects, and his message. An officer whom the king has favoured today
   * cannot be selected.
   */
  private drawOfficer(index: number, row: Row): void {
    const { playerUid, name, rt: respects, begTime: messageTime, graceDes: messageText } = this.officers[index];
    row.name = `officer_${playerUid}`;
    row.getChild('text_players').text = TemplateReader.getLanguageById2(NAME_AND_RESPECTS_TEXT, name, respects);
    const isFavouredToday = PalaceData.inst.GraceData.isFavouredToday(playerUid);
    row.setPage('c_state', isFavouredToday);
    row.setPage('c_see', messageTime > this.lastOpened);
    if (isFavouredToday) this.view.getChild('lis_player_info').removeSelection(index);
    const message = row.getChild('com_text_roll').getChild('title');
    message.text = messageText;
    Tween.clearAll(message);
    message.x = 0;
    if (messageText) this.scrollMessage(row);
  }

  /** Scrolls a message to the left again and again, as long as the list shows its row. */
  private scrollMessage(row: Row): void {
    const frame = row.getChild('com_text_roll');
    const message = frame.getChild('title');
    const hasScrolledOut = message.x < 0;
    if (hasScrolledOut) message.x = frame.width;
    Tween.to(
      message,
      { x: -LETTER_WIDTH * message.text.length },
      MESSAGE_SCROLL_MS,
      undefined,
      Callback.of(null, () => row.parent && this.scrollMessage(row)),
      MESSAGE_DELAY_MS,
    );
  }

  private favourChosen(): void {
    const officer = this.selectedOfficer;
    if (officer) offerFavour(officer.playerUid);
  }
}
