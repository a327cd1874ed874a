/*
 * Shows the notices stored in `ResouMapData.HMapBattleMail` as rows of a list that stays scrolled
 * to the last one. A notice from a game event is first added to that store, while a server reply
 * only triggers a redraw. Both paths end in `update`, which sets the number of rows, and
 * `TxtRender` then fills each row from the store by its index.
 */
import { ComFunConfig } from '../../core/ComFunConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { stage } from '../../engine/Stage';
import { Proto } from '../../proto/Proto';
import type { Messages } from '../../generated/proto/messages';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ResouMapData } from '../ResouMapData';
import { slideAway } from '../hud/slideAway';

/** Ticker with the latest events of the king war. */
export class HMapBattleMail extends QF_Window<'Resource/Com_battlemail'> {
  private readonly list = this.view.getChild('lod_text');

  constructor() {
    super('Resource/Com_battlemail', { autoCenter: false });
    this.removeMask();
    this.list.setRenderer(this, this.TxtRender);
  }

  private TxtRender(index: number, row: UiOf<'Resource/Com_battlemail.lod_text_item'>): void {
    const { noticeId, textParams } = ResouMapData.HMapBattleMail[index];
    const title = TemplateReader.getTemplateById(TemplateReader.NOTICE, noticeId)?.title;
    if (title) row.getChild('text_res').text = ComFunConfig.formate2(title, textParams);
  }

  override resize(): void {
    super.resize();
    this.view?.setPivot(1, 0, true);
    // The top right corner is placed at the right edge of the stage, 250 design pixels above the
    // bottom. On a stage twice as high as the design, that is 500 pixels.
    this.view?.setXY(stage.width, stage.height - (250 * stage.height) / stage.designHeight);
  }

  override onDisplay(record: null = null): boolean {
    super.onDisplay(record);
    GameEventManager.on(GameEventType.RMAP_BATTLE_MAIL, this, this.addTime);
    GameEventManager.onMsg(Proto.API.ProtoChat_ChatGetChatPushNoticeInfoReq, this, this.update);
    GameEventManager.on(GameEventType.MAP_HIDE_ANI_CHANGE, this, this.UIChange);
    this.update();
    return true;
  }

  UIChange(variant: number, show: boolean, offset = 0): void {
    // Variant 0 leaves the ticker where it is.
    if (variant) slideAway(this.view, 'ani_hide1', show, offset);
  }

  update(): void {
    const { length } = ResouMapData.HMapBattleMail;
    this.view.visible = length > 0;
    this.list.numItems = length;
    // Without notices, the index would be -1.
    if (length) this.list.scrollToView(length - 1);
  }

  addTime(notice: Omit<Messages['ProtoChat.ChatPushNotice'], 'noticeTime'>): void {
    // The event's notice carries no time, so 0 fills the field. Store before `update`, which reads
    // the stored length.
    ResouMapData.addNewBattleMail({ ...notice, noticeTime: 0n });
    this.update();
  }
}
