import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { GameEventType } from '../core/GameEventType';
import { SysGameConfig } from '../core/SysGameConfig';
import { openPanel } from '../core/openPanel';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { CONTESTS } from './contests';

type Contest = RowOf<typeof TemplateReader.SPORT_LIST>;

const { API } = Proto;
const TITLE_TEXT = 912095;
const OPEN = 0;
const CLOSED = 1;
const ENDED = 2;
/**
 * Messages after which the list of contests is updated: they may change a contest's red dot, season number or
 * countdown.
 */
const REFRESH_MESSAGES = [
  API.ProtoClash_ClashGetRewardReq,
  API.ProtoMission_MissionGetChallengeRawReq,
  API.ProtoMission_MissionChallengeRefreshReq,
  API.ProtoTemple_TempleBattleReq,
  API.ProtoCampaign_CampaignTogetherBuyPurchaseReq,
  API.ProtoCampaign_CampaignArenaInfoReq,
  API.ProtoClash_ClashGetBaseInfoReq,
  API.ProtoTemple_TempleGetTempleBaseInfoReq,
  API.ProtoTemple_TempleWorshipReq,
  API.ProtoTemple_TempleGetTempleSeasonInfoReq,
  API.ProtoTemple_TempleGetTempleRankInfoReq,
];

const isOpen = ({ funID }: Contest) => FunctionManage.inst.IsOpen(funID);

/**
 * List of all contests and their states. If the player has unlocked only one contest, its window opens instead of the
 * list.
 */
export class SportsInfo extends QF_Dialog<'Arena/SportsFunction'> {
  private readonly rows = TemplateReader.getTemplateArray(TemplateReader.SPORT_LIST);

  constructor() {
    super('Arena/SportsFunction');
    const { view } = this;
    view.getChild('lod_bg').url = ResConfig.SPORTSINFOBG;
    this.fillScreen(view.getChild('lod_bg'));
    view.getChild('title').text = TemplateReader.getLanguageById(TITLE_TEXT);
    view.getChild('btn_close').onClick(this, this.closeInterfaceAndRestore);
    view.getChild('lst_function').setRenderer(this, this.drawContest);
  }

  override onDisplay(): boolean {
    const open = this.rows.filter(isOpen);
    if (open.length === 1) {
      this.enter(open[0]);
      return false;
    }
    super.onDisplay();
    for (const { funID } of open) CONTESTS[funID]?.request?.();
    for (const code of REFRESH_MESSAGES) GameEventManager.onMsg(code, this, this.update, []);
    timer.loop(1000, this, this.update);
    this.update();
    return true;
  }

  private update(): void {
    this.view.getChild('lst_function').numItems = this.rows.length;
  }

  private drawContest(index: number, item: UiOf<'Arena/contest'>): void {
    const row = this.rows[index];
    const contest = CONTESTS[row.funID];
    const season = contest?.season?.() ?? 0;
    const endTime = contest?.endTime?.();
    const secondsLeft = endTime === undefined || endTime === Infinity ? 0 : endTime - CharData.time;
    const opens = isOpen(row);
    item.name = `contest_${row.funID}`;
    item.touchable = opens;
    item.icon = ResConfig.getDialogBg(row.img);
    item.getChild('text_name').text = item.getChild('text_name2').text = row.name;
    item.getChild('text_tip').text =
      opens && secondsLeft > 0 ? row.desc2.replace('{s1}', ComFunConfig.frameTime(Math.ceil(secondsLeft))) : row.desc;
    item.getChild('text_open').text = TemplateReader.getLanguageById2(
      Text.OPENS_AT_LEVEL,
      FunctionManage.inst.getOpenLV(row.funID),
    );
    item.setPage('c_open', !opens ? CLOSED : endTime !== undefined && endTime <= CharData.time ? ENDED : OPEN);
    item.setPage('c_state', opens && season ? 1 : 0);
    item.setPage('c_style', season < 10 ? 0 : 1);
    item.getChild('season').getChild('text_season').text = String(season);
    item.getChild('btn_join').showRedPoint(opens && !!contest?.hasRedDot());
    item.offClick(this, this.enter).onClick(this, this.enter, [row]);
  }

  private enter(row: Contest): void {
    if (!isOpen(row)) {
      prompt(Text.NOT_OPEN);
      return;
    }
    if (!row.panel) return;
    const finishGuideStep = Callback.of(null, () => GameEventManager.event(GameEventType.GUIDE_STEP_SUCCESSANDNEXT));
    openPanel(
      row.panel,
      row.funID === F.HOME_GODOFWAR ? { tab: 1 } : {},
      SysGameConfig.GUIDE_ONGOING ? finishGuideStep : null,
    );
  }
}
