import { ComFunConfig } from '../core/ComFunConfig';
import { FunctionManage } from '../core/FunctionManage';
import { FunctionManageIdx as F } from '../core/FunctionManageIdx';
import { GameEventManager } from '../core/GameEventManager';
import { thenGuideDone } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { prompt } from '../core/prompt';
import { ResConfig } from '../core/ResConfig';
import { type RowOf, TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { timer } from '../engine/Timers';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import { CONTESTS } from './contests';

type Contest = RowOf<typeof TemplateReader.SPORT_LIST>;

const { API } = Proto;
const TITLE_TEXT = 912095;

/** Pages of the controller `c_open`. */
enum ContestState {
  OPEN,
  LOCKED,
  ENDED,
}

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

/** Whether the player's level is high enough for a contest. */
const isUnlocked = ({ funID }: Contest) => FunctionManage.inst.IsOpen(funID);

/**
 * List of all contests and their states. If the player has unlocked only one contest, its window opens instead of the
 * list. `CONTESTS` says for each contest how its data is requested, when it ends, and when it has a red dot. The list
 * is updated every second, because it shows countdowns.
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

  /** Shows all contests. If the player can enter only one of them, opens that one instead. */
  override onDisplay(): boolean {
    const unlockedContests = this.rows.filter(isUnlocked);
    if (unlockedContests.length === 1) {
      this.enter(unlockedContests[0]);
      return false;
    }
    super.onDisplay();
    for (const { funID } of unlockedContests) CONTESTS[funID]?.request?.();
    for (const code of REFRESH_MESSAGES) GameEventManager.onMsg(code, this, this.update, []);
    timer.loop(1000, this, this.update);
    this.update();
    return true;
  }

  private update(): void {
    this.view.getChild('lst_function').numItems = this.rows.length;
  }

  /** Draws a contest with its season, the time until its end, and a red dot if the player can do something there. */
  private drawContest(index: number, item: UiOf<'Arena/contest'>): void {
    const row = this.rows[index];
    const contest = CONTESTS[row.funID];
    const canEnter = isUnlocked(row);
    item.name = `contest_${row.funID}`;
    item.touchable = canEnter;
    item.icon = ResConfig.getContestBg(row.img);
    item.getChild('text_name').text = item.getChild('text_name2').text = row.name;
    item.getChild('text_open').text = TemplateReader.getLanguageById2(
      Text.OPENS_AT_LEVEL,
      FunctionManage.inst.getOpenLV(row.funID),
    );
    showState(item, row);

    // The number of the season has a layout for one digit and another for two.
    const season = contest?.season?.() ?? 0;
    const hasTwoDigits = season >= 10;
    item.setPage('c_state', canEnter && season > 0);
    item.setPage('c_style', hasTwoDigits);
    item.getChild('season').getChild('text_season').text = String(season);

    item.getChild('btn_join').showRedPoint(canEnter && !!contest?.hasRedDot());
    item.offClick(this, this.enter).onClick(this, this.enter, [row]);
  }

  /** Opens the window of a contest, if the player has unlocked it. */
  private enter(row: Contest): void {
    if (!isUnlocked(row)) {
      prompt(Text.NOT_OPEN);
      return;
    }
    if (!row.panel) return;
    // The window does not read this tab, but the publisher's platform does: it may show a web page instead.
    const record = row.funID === F.HOME_GODOFWAR ? { tab: 1 } : {};
    openPanel(row.panel, record, thenGuideDone());
  }
}

/** Shows whether the contest is open, and how long it still lasts. */
function showState(item: UiOf<'Arena/contest'>, row: Contest): void {
  const canEnter = isUnlocked(row);
  // Missing for contests that never end; `Infinity` while the server has not sent the end.
  const endTime = CONTESTS[row.funID]?.endTime?.();
  const isEndKnown = endTime !== undefined && endTime !== Infinity;
  const secondsLeft = isEndKnown ? endTime - CharData.time : 0;
  const showsCountdown = canEnter && secondsLeft > 0;
  item.getChild('text_tip').text = showsCountdown
    ? row.desc2.replace('{s1}', ComFunConfig.frameTime(Math.ceil(secondsLeft)))
    : row.desc;
  const hasEnded = isEndKnown && secondsLeft <= 0;
  const unlockedState = hasEnded ? ContestState.ENDED : ContestState.OPEN;
  item.setPage('c_open', canEnter ? unlockedState : ContestState.LOCKED);
}
