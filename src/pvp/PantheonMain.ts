import { explain } from '../core/explain';
import { ComFunConfig } from '../core/ComFunConfig';
import { DAY } from '../core/day';
import { GameEventManager } from '../core/GameEventManager';
import { thenGuideDone } from '../core/guide';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx as P } from '../core/PanelManageIdx';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import { Text } from '../core/texts';
import { Callback } from '../engine/Callback';
import { timer } from '../engine/Timers';
import { LegionData } from '../legion/LegionData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { Proto } from '../proto/Proto';
import { QF_Dialog } from '../ui/framework/QF_Dialog';
import type { PantheonMainData } from './panelData';
import { PantheonData } from './PantheonData';
import { PantheonLogic } from './PantheonLogic';
import { TEMPLES } from './pantheonRules';
import { showTempleRank } from './templeRows';

const { API } = Proto;
const REFRESH_MS = 600;
const FIGHT_NOW_TEXT = 702096;
const WORSHIP_TEXT = 701039;
const OPENS_IN_TEXT = 702274;
const HELP_TEXT = 9900042;
const LOCKED = 0;
const OPEN = 1;
const HAS_WINNER = 2;
const NO_WINNER = 3;
const temples = Array.from({ length: TEMPLES }, (_, i) => i + 1);

/** Main window of the pantheon: the six temples of its current season, and the ranking of today's temple. */
export class PantheonMain extends QF_Dialog<'Arena/PantheonMain'> {
  private record!: PantheonMainData;
  private isOpening = false;

  constructor() {
    super('Arena/PantheonMain');
    for (const temple of temples) this.button(temple).onClick(this, this.enter, [temple]);
    this.view
      .getChild('com_rank')
      .getChild('btn_expand')
      .onClick(this, () => openPanel(P.PANTHEON_RANK, { tab: PantheonData.inst.templeId }));
  }

  private button(temple: number) {
    return this.view.getChild(`btn_city${temple}` as 'btn_city1');
  }

  override onClickHelp(): void {
    explain(HELP_TEXT, this.m_btnHelp);
  }

  override onDisplay(record: PantheonMainData): boolean {
    super.onDisplay(record);
    this.record = record;
    this.isOpening = false;
    GameEventManager.onMsg(API.ProtoTemple_TempleGetTempleBaseInfoReq, this, this.onBaseInfo, []);
    for (const code of [
      API.ProtoTemple_TempleGetTempleRankInfoReq,
      API.ProtoTemple_TempleWorshipReq,
      API.ProtoTemple_TempleGetTempleSeasonInfoReq,
    ])
      GameEventManager.onMsg(code, this, this.update, []);
    GameEventManager.onMsg(API.ProtoTemple_TempleMatchBattleTeamReq, this, this.ShowGodOfWarMatching, []);
    timer.loop(REFRESH_MS, this, this.showTemples);
    this.update();
    PantheonLogic.sendGetTempleBaseInfo();
    PantheonLogic.sendGetTempleRankInfo();
    return true;
  }

  override onHide(): void {
    super.onHide();
    PantheonLogic.sendPlayerExistTemple();
  }

  private update(): void {
    showTempleRank(this.view.getChild('com_rank'), PantheonData.inst.templeId);
    this.showTemples();
  }

  private onBaseInfo(): void {
    this.update();
    const { inst } = PantheonData;
    if (inst.MatchBattleTeam && !this.record.isBack()) {
      this.ShowGodOfWarMatching();
      return;
    }
    const isSeen = inst.getPantheonEnd() || inst.isTipsShown || this.record.isBack();
    this.view.setPage('c_state', isSeen);
    if (isSeen || this.isOpening) return;
    this.isOpening = true;
    openPanel(P.PANTHEON_TIPS);
  }

  private showTemples(): void {
    if (this.isOpening) return;
    for (const temple of temples) this.showTemple(temple);
  }

  private showTemple(temple: number): void {
    const button = this.button(temple);
    const { inst } = PantheonData;
    const isEnded = inst.getPantheonEnd(temple);
    const [winner] = inst.ranking(temple);
    const state = temple > inst.templeId ? LOCKED : !isEnded ? OPEN : winner ? HAS_WINNER : NO_WINNER;
    button.icon = ResConfig.getPantheonCityIcon(temple);
    button.title = TemplateReader.getTemplateById(TemplateReader.PANTHEON, temple)?.name ?? '';
    if (temple < TEMPLES)
      this.view.getChild(`img_line${temple}` as 'img_line1').alpha = temple === inst.templeId && !isEnded ? 1 : 0.4;
    if (state === LOCKED) button.getChild('text_openTime').text = openingText(temple);
    // The temple has just closed: its last duels may have changed the winner.
    if (isEnded && button.getController('c_state').selectedIndex === OPEN) PantheonLogic.sendGetTempleRankInfo();
    button.setPage('c_state', state);
    const hint = hintFor(temple, state);
    const tips = button.getChild('com_tips');
    tips.visible = !!hint;
    tips.title = hint ? TemplateReader.getLanguageById(hint) : '';
    if (!winner || !isEnded) return;
    button.getChild('text_name').text = LegionData.getLegName(winner.name, winner.factionUid);
    PlayerHeadFrameLogic.showHeadOf(button.getChild('com_playerHead'), winner.icon);
  }

  private enter(temple: number): void {
    if (temple <= PantheonData.inst.templeId) openPanel(P.PANTHEON_INSIDE, { tab: temple }, thenGuideDone());
  }

  /** Plays the opening animation of today's temple. Called when the tips are closed. */
  ShowAni(): void {
    const { inst } = PantheonData;
    inst.tipsShown();
    this.view.setPage('c_state', 1);
    this.isOpening = false;
    this.showTemples();
    this.view.findTransition(`ani_city${inst.templeId}`)?.play(Callback.of(this, this.showTemples));
  }

  /** Opens the duel window if the server has found an opponent. */
  ShowGodOfWarMatching(): void {
    const { inst } = PantheonData;
    const resp = inst.MatchBattleTeam;
    inst.MatchBattleTeam = null;
    if (resp) openPanel(P.PANTHEON_ARRANGMENT, { resp });
  }
}

/** Says when a locked temple opens. */
function openingText(temple: number): string {
  const seconds = PantheonData.inst.getPantheonNewTime(temple);
  return seconds <= DAY
    ? TemplateReader.getLanguageById2(OPENS_IN_TEXT, ComFunConfig.frameTime(seconds))
    : TemplateReader.getLanguageById(Text.NOT_OPEN);
}

/** Text that invites the player to fight or to worship the winner; 0 for none. */
function hintFor(temple: number, state: number): typeof FIGHT_NOW_TEXT | typeof WORSHIP_TEXT | 0 {
  const { inst } = PantheonData;
  if (state === OPEN) return inst.getChallengeTimes() ? FIGHT_NOW_TEXT : 0;
  return state === HAS_WINNER && inst.IsNotWorshippedIdx(temple) ? WORSHIP_TEXT : 0;
}
