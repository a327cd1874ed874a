import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { ManageBasis } from '../core/ManageBasis';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { LimitTimeArenaData } from '../pvp/limitArena/LimitTimeArenaData';
import { LimitTimeArenaLogic } from '../pvp/limitArena/LimitTimeArenaLogic';
import { EventPage } from './EventPage';
import type { EventRecord } from './eventRows';

const PICTURE = 'res/bg/faction/bg_leitairank.png';

/** Page of the event dialog: the arena contest in which the players' teams fight to hold one of three places. */
export class EveLimitTimeArena extends EventPage<'AcEvent/Com_Leitai'> {
  constructor() {
    super('AcEvent/Com_Leitai');
    this.view.getChild('lod_pic').url = PICTURE;
    this.view.getChild('btn_go').onClick(this, () => LimitTimeArenaLogic.sendLimitArenaInfo());
  }

  /** Shows the page, and closes the window of the contest. */
  override onDisplay(record?: EventRecord): boolean {
    if (ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.LIMIT_TIME_ARENA_MAIN))
      ManageBasis.PanelManage.hidePanel(PanelManageIdx.LIMIT_TIME_ARENA_MAIN);
    super.onDisplay(record);
    GameEventManager.on(GameEventType.ACTIVITY_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.ACT_LIMIT_ARENA_INFO_UPDATE, this, this.update);
    return true;
  }

  protected update(): void {
    this.view.getChild('btn_go').showRedPoint(LimitTimeArenaData.inst.getRedLimitTimeArenaRank());
  }
}
