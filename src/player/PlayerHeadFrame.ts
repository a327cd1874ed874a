import { propName } from '../core/attr';
import { DAY } from '../core/day';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { readProps } from '../core/readProps';
import { ResConfig } from '../core/ResConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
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
/** Sort weights by the state of a frame: locked, can be activated, owned. Frames with a low weight come first. */
const SORT_WEIGHTS = [3000, 1000, 2000];
const PAGE_BY_STATE = [1, 2, 0];

/** The window of all head frames. The player activates frames that he has won, and wears one of them. */
export class PlayerHeadFrame extends QF_Window<'PlayerHead/ChangeFrame'> {
  private frames: PlayerHeadFrameItem[] = [];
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

  update(first = false): void {
    const { view } = this;
    const { inst } = PlayerHeadFrameLogic;
    const list = view.getChild('lst_headFrame');
    const chosen = first ? 0 : this.frames[list.selectedIndex]?.nID;
    const weight = ({ nID, nState }: PlayerHeadFrameItem) =>
      (nID === inst.m_nCurID ? 0 : SORT_WEIGHTS[nState]) + Number(rowOf(nID)?.sort);
    this.frames = inst.m_aryHeadFrame
      .filter(({ nID }) => Number(rowOf(nID)?.show) !== 0)
      .sort((a, b) => weight(a) - weight(b) || a.nID - b.nID);
    if (!this.frames.length) return;
    list.numItems = this.frames.length;
    // The order may have changed: keep the chosen frame selected, because the next tap is meant for it.
    const place = Math.max(
      0,
      this.frames.findIndex(({ nID }) => nID === chosen),
    );
    if (first || place !== list.selectedIndex) {
      list.selectedIndex = place;
      list.scrollToView(place);
    }
    const { nID, nState } = this.frames[place];
    const row = rowOf(nID)!;
    this.props = [
      ...readProps(row.prop).map(
        (prop) =>
          `${propName(prop.key, prop.kind)}${prop.share > 0 ? `+${prop.share / 100}%` : ''}${prop.flat > 0 ? `+${prop.flat}` : ''}`,
      ),
      ...furtherProps(row.props),
    ];
    view.getChild('lst_prop').numItems = this.props.length;
    const preview = view.getChild('com_preview');
    preview.getChild('loader_content').url = ResConfig.getHeroHeadUrl(CharData.getHeadId);
    preview.setPage('c_frame', 1);
    preview.getChild('lod_frame').url = ResConfig.getHeroFrame(nID);
    view.getChild('text_desc').text = row.desc;
    const button = view.getChild('btn_confirm');
    button.enabled = nState !== FrameState.LOCKED;
    button.title = TemplateReader.getLanguageById(
      nState === FrameState.CAN_ACTIVATE
        ? Text.ACTIVATE
        : nState === FrameState.OWNED && nID === inst.m_nCurID
          ? TAKE_OFF_TEXT
          : WEAR_TEXT,
    );
  }

  onClickOK(): void {
    const frame = this.frames[this.view.getChild('lst_headFrame').selectedIndex];
    if (frame?.nState === FrameState.CAN_ACTIVATE) PlayerHeadFrameLogic.sendActivation(frame.nID);
    else if (frame?.nState === FrameState.OWNED) PlayerHeadFrameLogic.sendUse(frame.nID);
  }

  private eventPlayerHeadFrameUpdate(change?: { type: string; id?: number }): void {
    if (change?.type === 'activation' && change.id) this.showAttrUpdate(change.id);
    this.update(change?.type === 'use' && PlayerHeadFrameLogic.inst.m_nCurID > 0);
  }

  showAttrUpdate(frameId: number): void {
    floatLines(propChanges([], readProps(rowOf(frameId)?.prop)));
  }

  private drawFrame(index: number, item: Item): void {
    const { nID, nState, nTime } = this.frames[index];
    const row = rowOf(nID)!;
    const left = nState && nTime ? Math.max(nTime - CharData.time, 1) : 0;
    item.setPage('c_active', PAGE_BY_STATE[nState]);
    item.setPage('c_now', nID === PlayerHeadFrameLogic.inst.m_nCurID);
    item.setPage('c_type', row.time > 0 ? 2 : 0);
    item.getChild('title').text = row.name;
    item.getChild('text_time').text =
      row.time > 0
        ? TemplateReader.getLanguageById2(left ? Text.DAYS_LEFT : VALID_DAYS_TEXT, Math.ceil((left || row.time) / DAY))
        : '';
    PlayerHeadFrameLogic.updateFrameUI(item.getChild('com_frame'), nID);
  }
}

function rowOf(frameId: number): RowOf<'HeadFrame'> | undefined {
  return TemplateReader.getTemplateById('HeadFrame', frameId);
}
