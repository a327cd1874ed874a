import { propName } from '../core/attr';
import { DAY } from '../core/day';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { readProps } from '../core/readProps';
import { ResConfig } from '../core/ResConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text, type TextId } from '../core/texts';
import type { UiOf } from '../engine/ui/UiComponent';
import { QF_Window } from '../ui/framework/QF_Window';
import { CharData } from './CharData';
import { FrameState, type PlayerHeadFrameItem } from './PlayerHeadFrameItem';
import { furtherProps } from './furtherProps';
import { PlayerHeadFrameLogic } from './PlayerHeadFrameLogic';
import { floatLines, propChanges } from './props';

type Item = UiOf<'PlayerHead/ChangeFrame.lst_headFrame_item'>;
type PropItem = UiOf<'PlayerHead/ChangeFrame.lst_prop_item'>;

const WEAR_TEXT = 105746;
const TAKE_OFF_TEXT = 105747;
const VALID_DAYS_TEXT = 1011008;
/** Frames with a low weight come first: those that can be activated, then the player's own, then locked ones. */
const SORT_WEIGHTS = {
  [FrameState.CAN_ACTIVATE]: 1000,
  [FrameState.OWNED]: 2000,
  [FrameState.LOCKED]: 3000,
};
/** Pages of the controller `c_active`: the mark on a frame. */
enum Mark {
  NONE,
  PADLOCK,
  RED,
}
const MARK_BY_STATE = {
  [FrameState.LOCKED]: Mark.PADLOCK,
  [FrameState.CAN_ACTIVATE]: Mark.RED,
  [FrameState.OWNED]: Mark.NONE,
};
/** Pages of the controller `c_type`: whether a frame shows how long it is valid. */
enum TimeText {
  HIDDEN = 0,
  SHOWN = 2,
}

/**
 * The window of all head frames, the borders of the player's portrait. A frame gives bonuses, and some are valid only
 * for some days. The player activates frames that he has won, and wears one of them. The button under the selected
 * frame sends the request, and the reply calls `eventPlayerHeadFrameUpdate`.
 */
export class PlayerHeadFrame extends QF_Window<'PlayerHead/ChangeFrame'> {
  /** The frames in the order of the list. */
  private frames: PlayerHeadFrameItem[] = [];
  /** The bonuses of the selected frame, as texts. */
  private props: string[] = [];

  constructor() {
    super('PlayerHead/ChangeFrame');
    const { view } = this;
    const list = view.getChild('lst_headFrame');
    list.setRenderer(this, this.drawFrame);
    list.on('clickitem', this, () => this.update());
    view
      .getChild('lst_prop')
      .setRenderer(this, (index: number, item: PropItem) => (item.getChild('text_prop').text = this.props[index]));
    view.getChild('btn_confirm').onClick(this, this.onClickOK);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.on(GameEventType.PLAYER_HEAD_FRAME_UPDATE, this, this.eventPlayerHeadFrameUpdate);
    this.update(true);
    return true;
  }

  /** Draws the list and the selected frame. With `selectsWorn`, selects the frame that the player wears: the first one. */
  update(selectsWorn = false): void {
    const list = this.view.getChild('lst_headFrame');
    const selectedId = this.frames[list.selectedIndex]?.nID;
    this.frames = sortedFrames();
    if (!this.frames.length) return;
    list.numItems = this.frames.length;
    // The order may have changed: keep the chosen frame selected, because the next tap is meant for it.
    const indexOfSelected = this.frames.findIndex(({ nID }) => nID === selectedId);
    const indexOfWorn = 0;
    const index = selectsWorn ? indexOfWorn : Math.max(0, indexOfSelected);
    const hasMoved = index !== list.selectedIndex;
    if (selectsWorn || hasMoved) {
      list.selectedIndex = index;
      list.scrollToView(index);
    }
    this.showFrame(this.frames[index]);
  }

  /** Shows the selected frame around the player's head, with its bonuses and the button to use it. */
  private showFrame(frame: PlayerHeadFrameItem): void {
    const { view } = this;
    const row = rowOf(frame.nID)!;
    const bonuses = readProps(row.prop).map(({ key, kind, share, flat }) => {
      const percentage = share > 0 ? `+${share / 100}%` : '';
      const fixedValue = flat > 0 ? `+${flat}` : '';
      return propName(key, kind) + percentage + fixedValue;
    });
    this.props = [...bonuses, ...furtherProps(row.props)];
    view.getChild('lst_prop').numItems = this.props.length;
    const preview = view.getChild('com_preview');
    preview.getChild('loader_content').url = ResConfig.getHeroHeadUrl(CharData.getHeadId);
    preview.setPage('c_frame', true);
    preview.getChild('lod_frame').url = ResConfig.getHeroFrame(frame.nID);
    view.getChild('text_desc').text = row.desc;
    const button = view.getChild('btn_confirm');
    button.enabled = frame.nState !== FrameState.LOCKED;
    button.title = TemplateReader.getLanguageById(buttonText(frame));
  }

  /** Activates the selected frame, or puts it on. If the player wears it, the server takes it off. */
  onClickOK(): void {
    const frame = this.frames[this.view.getChild('lst_headFrame').selectedIndex];
    if (frame?.nState === FrameState.CAN_ACTIVATE) PlayerHeadFrameLogic.sendActivation(frame.nID);
    else if (frame?.nState === FrameState.OWNED) PlayerHeadFrameLogic.sendUse(frame.nID);
  }

  /** Called when a frame has been activated, put on or taken off. The frame that was put on moves to the top. */
  private eventPlayerHeadFrameUpdate(change?: { type: string; id?: number }): void {
    if (change?.type === 'activation' && change.id) this.showAttrUpdate(change.id);
    const wasPutOn = change?.type === 'use' && PlayerHeadFrameLogic.inst.m_nCurID > 0;
    this.update(wasPutOn);
  }

  showAttrUpdate(frameId: number): void {
    floatLines(propChanges([], readProps(rowOf(frameId)?.prop)));
  }

  /** Draws a frame of the list. A frame for a limited time shows how many days it is valid, or still valid. */
  private drawFrame(index: number, item: Item): void {
    const { nID, nState } = this.frames[index];
    const row = rowOf(nID)!;
    const isLimited = row.time > 0;
    item.setPage('c_active', MARK_BY_STATE[nState]);
    item.setPage('c_now', nID === PlayerHeadFrameLogic.inst.m_nCurID);
    item.setPage('c_type', isLimited ? TimeText.SHOWN : TimeText.HIDDEN);
    item.getChild('title').text = row.name;
    item.getChild('text_time').text = isLimited ? validityOf(this.frames[index], row.time) : '';
    PlayerHeadFrameLogic.updateFrameUI(item.getChild('com_frame'), nID);
  }
}

function rowOf(frameId: number): RowOf<'HeadFrame'> | undefined {
  return TemplateReader.getTemplateById('HeadFrame', frameId);
}

/** Says how many days a frame is still valid or, before its activation, how many days it will be (`duration`). */
function validityOf({ nState, nTime }: PlayerHeadFrameItem, duration: number): string {
  const isRunning = nState !== FrameState.LOCKED && nTime !== 0;
  if (!isRunning) return TemplateReader.getLanguageById2(VALID_DAYS_TEXT, Math.ceil(duration / DAY));
  // An expired frame stays until the server removes it. It counts as valid for another moment, so for one more day.
  const secondsLeft = Math.max(nTime - CharData.time, 1);
  return TemplateReader.getLanguageById2(Text.DAYS_LEFT, Math.ceil(secondsLeft / DAY));
}

/** The frames of the list: first the one that the player wears, then those that he can activate, his own and others. */
function sortedFrames(): PlayerHeadFrameItem[] {
  const { inst } = PlayerHeadFrameLogic;
  const weight = ({ nID, nState }: PlayerHeadFrameItem) => {
    const isWorn = nID === inst.m_nCurID;
    return (isWorn ? 0 : SORT_WEIGHTS[nState]) + Number(rowOf(nID)?.sort);
  };
  return inst.m_aryHeadFrame
    .filter(({ nID }) => Number(rowOf(nID)?.show) !== 0)
    .sort((a, b) => weight(a) - weight(b) || a.nID - b.nID);
}

function buttonText({ nID, nState }: PlayerHeadFrameItem): TextId {
  if (nState === FrameState.CAN_ACTIVATE) return Text.ACTIVATE;
  const isWorn = nState === FrameState.OWNED && nID === PlayerHeadFrameLogic.inst.m_nCurID;
  return isWorn ? TAKE_OFF_TEXT : WEAR_TEXT;
}
