import { ComFunConfig } from '../../core/ComFunConfig';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { ResConfig } from '../../core/ResConfig';
import { TemplateReader } from '../../core/TemplateReader';
import type { UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { PlayerHeadFrameLogic } from '../../player/PlayerHeadFrameLogic';
import { Proto } from '../../proto/Proto';
import { QF_Window } from '../../ui/framework/QF_Window';
import { medalPage } from '../../ui/widgets/medals';
import { dimFreeRank, showWinner } from '../../ui/widgets/rankingParts';
import { ArenaData } from './ArenaData';
import { ArenaLogic } from './ArenaLogic';
import { getReardByRank } from './arenaPlaceRewards';
import { stagePicture } from './stages';
import { STAGES } from './arenaRules';
import { numberedName } from '../../core/numberedName';

const REWARDS_AT_TEXT = 702083;
const PODIUM = [1, 2, 3];
const ROWS_BELOW_PODIUM = 27;
/** Page of `c_place` for a first place that nobody holds. Pages 0 to 2 are the first three places. */
const VACANT_FIRST_PAGE = 3;

/** The best 30 players of each arena stage (league) with their daily rewards, and the player's own place. */
export class ArenaRank extends QF_Window<'Arena/paihang'> {
  constructor() {
    super('Arena/paihang');
    this.view.getChild('lst_player').setRenderer(this, this.drawPlace);
    for (const stage of STAGES) this.view.getChild(`btn_grade${stage}`).onClick(this, () => this.showStage(stage));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.onMsg(Proto.API.ProtoCampaign_CampaignArenaRankingsReq, this, this.update, []);
    this.view.setPage('c_grade', ArenaData.stage);
    this.showStage(ArenaData.stage);
    return true;
  }

  protected override onNewDay(): void {
    ArenaLogic.sendArenaRank(this.selectedStage, false);
  }

  /** Called when the player taps a stage. Shows what is known of its ranking at once, and requests the rest. */
  private showStage(stage: number): void {
    const isOtherStage = stage !== ArenaData.stage;
    this.view.setPage('c_show', isOtherStage);
    ArenaLogic.sendArenaRank(stage, false);
    this.update();
    this.view.getChild('lst_player').scrollToView(0);
  }

  private get selectedStage(): number {
    return this.view.getController('c_grade').selectedIndex;
  }

  /** Shows the ranking of the selected stage, and the player's own place at the bottom. */
  private update(): void {
    const { view } = this;
    view.getChild('text_time').text = TemplateReader.getLanguageById2(
      REWARDS_AT_TEXT,
      GameDataConfig.ARENA_REWARD_TIME,
    );
    const { name, power, headFrame: portrait } = ArenaData.getRankData(1, this.selectedStage);
    // A place that nobody holds has no portrait.
    showWinner(
      view.getChild('com_winner'),
      portrait ? { name, score: ComFunConfig.frameValue2(power), portrait } : null,
    );
    for (const place of PODIUM) this.showPodium(place);
    view.getChild('lst_player').numItems = ROWS_BELOW_PODIUM;
    this.showOwnPlace();
  }

  /** Shows the player's place and daily reward in his own stage, also while he looks at another one. */
  private showOwnPlace(): void {
    const { view } = this;
    const { Rank: place, stage } = ArenaData;
    view.getChild('text_name').text = CharData.charName;
    view.getChild('text_paiming').text = ArenaData.transRank(place);
    view.getChild('lod_grade').url = stagePicture(stage);
    // Only the higher stages reward players without a place.
    const hasNoReward = stage === 1 && ArenaData.isUnranked;
    view.setPage('c_reward', hasNoReward);
    showReward(view.getChild('Com_value'), place, stage);
  }

  /** Shows one of the first three players. The podium's children are numbered by place: `text_name1`, `text_name2` … */
  private showPodium(place: number): void {
    const holder = ArenaData.getRankData(place, this.selectedStage);
    const podium = this.view.getChild(numberedName('podium', place));
    const isHeld = !!holder.headFrame;
    const nameText = podium.getChild(numberedName('text_name', place));
    nameText.text = holder.name;
    dimFreeRank(nameText, isHeld);
    podium.setPage('c_place', place === 1 && !isHeld ? VACANT_FIRST_PAGE : place - 1);
    podium.getChild('com_medal').setPage('c_rank', medalPage(place));
    const powerText = podium.getChild(numberedName('text_power', place));
    powerText.text = ComFunConfig.frameValue2(holder.power);
    dimFreeRank(powerText, isHeld);
    const head = podium.getChild(numberedName('com_head', place));
    head.visible = isHeld;
    PlayerHeadFrameLogic.showHeadOf(head, holder.headFrame);
    showReward(podium.getChild(numberedName('Com_value', place)), place, this.selectedStage);
  }

  private drawPlace(index: number, row: UiOf<'Arena/place_row'>): void {
    const place = index + 1 + PODIUM.length;
    const holder = ArenaData.getRankData(place, this.selectedStage);
    row.setPage('c_bg', index % 2);
    row.getChild('text_paiming').text = String(place);
    const isHeld = !!holder.headFrame;
    row.getChild('text_name').text = holder.name;
    dimFreeRank(row.getChild('text_name'), isHeld);
    const head = row.getChild('com_head');
    head.visible = isHeld;
    PlayerHeadFrameLogic.showHeadOf(head, holder.headFrame);
    row.getChild('text_power').text = ComFunConfig.frameValue2(holder.power);
    dimFreeRank(row.getChild('text_power'), isHeld);
    showReward(row.getChild('Com_value'), place, this.selectedStage);
  }
}

/** Shows the daily reward for a place. */
function showReward(label: { icon: string | null; title: string }, place: number, stage: number): void {
  const [, item, count] = getReardByRank(place, stage);
  label.icon = ResConfig.getUItemIconUrl(item);
  label.title = count;
}
