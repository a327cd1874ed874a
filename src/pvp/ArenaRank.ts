/*
 * Draws the ranking of one arena stage at a time: three podium stands, a list for the places below
 * them, and the player's own place with its reward. Opening the window and tapping a stage button
 * both go through showStage, which requests that stage's ranking and at once draws what ArenaData
 * already holds; the rankings message then triggers update again. The selected stage lives in the
 * c_grade controller rather than in a field, so that controller has to be right before update
 * runs.
 */
import { ComFunConfig } from '../core/ComFunConfig';
import { GameDataConfig } from '../core/GameDataConfig';
import { GameEventManager } from '../core/GameEventManager';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { CharData } from '../player/CharData';
import { PlayerHeadFrameLogic } from '../player/PlayerHeadFrameLogic';
import { Proto } from '../proto/Proto';
import { QF_Window } from '../ui/framework/QF_Window';
import { ArenaData } from './ArenaData';
import { ArenaLogic } from './ArenaLogic';
import { stagePicture } from './stages';

const REWARDS_AT_TEXT = 702083;
const STAGES = [1, 2, 3, 4];
const PODIUM = [1, 2, 3];
const ROWS_BELOW_PODIUM = 27;

/** The best 30 players of each arena stage (league) with their daily rewards, and the player's own place. */
export class ArenaRank extends QF_Window<'Arena/paihang'> {
  constructor() {
    super('Arena/paihang');
    this.view.getChild('lst_player').setRenderer(this, this.drawPlace);
    // showStage does not move c_grade itself, so it relies on the controller already standing on
    // the tapped stage when this handler runs.
    for (const stage of STAGES)
      this.view.getChild(`btn_grade${stage}` as 'btn_grade1').onClick(this, () => this.showStage(stage));
  }

  override onDisplay(): boolean {
    super.onDisplay();
    GameEventManager.onMsg(Proto.API.ProtoCampaign_CampaignArenaRankingsReq, this, this.update, []);
    // Has to come before showStage, because update and drawPlace read the stage back from this
    // controller.
    this.view.setPage('c_grade', ArenaData.stage);
    this.showStage(ArenaData.stage);
    return true;
  }

  protected override onNewDay(): void {
    ArenaLogic.sendArenaRank(this.stage, false);
  }

  private showStage(stage: number): void {
    this.view.setPage('c_show', stage === ArenaData.stage ? 0 : 1);
    ArenaLogic.sendArenaRank(stage, false);
    this.update();
    this.view.getChild('lst_player').scrollToView(0);
  }

  private get stage(): number {
    return this.view.getController('c_grade').selectedIndex;
  }

  private update(): void {
    const { view } = this;
    // These two are the player's own rank and stage. The podium and the list use this.stage
    // instead, which may be another stage that the player is only looking at.
    const { Rank, stage } = ArenaData;
    view.getChild('text_time').text = TemplateReader.getLanguageById2(
      REWARDS_AT_TEXT,
      GameDataConfig.ARENA_REWARD_TIME,
    );
    view.getChild('text_name').text = CharData.charName;
    view.getChild('text_paiming').text = ArenaData.transRank(Rank);
    view.getChild('lod_grade').url = stagePicture(stage);
    view.setPage('c_reward', stage === 1 && ArenaData.isUnranked);
    showReward(view.getChild('Com_value'), Rank, stage);
    for (const place of PODIUM) {
      const lord = ArenaData.getRankData(place, this.stage);
      const stand = view.getChild(`podium${place}` as 'podium1');
      stand.getChild(`text_name${place}` as 'text_name1').text = lord.name;
      stand.getChild(`text_power${place}` as 'text_power1').text = ComFunConfig.frameValue2(lord.power);
      PlayerHeadFrameLogic.showHeadOf(stand.getChild(`com_head${place}` as 'com_head1'), lord.headFrame);
      showReward(stand.getChild(`Com_value${place}` as 'Com_value1'), place, this.stage);
    }
    // Setting the count makes the list call drawPlace for its rows, so this also refreshes their
    // contents when the number stays the same.
    view.getChild('lst_player').numItems = ROWS_BELOW_PODIUM;
  }

  private drawPlace(index: number, item: UiOf<'Arena/place_row'>): void {
    // The list continues where the podium ends: index 0 is place 4 and index 26 is place 30.
    const place = index + 1 + PODIUM.length;
    const lord = ArenaData.getRankData(place, this.stage);
    item.setPage('c_bg', index % 2);
    item.getChild('text_paiming').text = String(place);
    item.getChild('text_name').text = lord.name;
    item.getChild('text_power').text = ComFunConfig.frameValue2(lord.power);
    showReward(item.getChild('Com_value'), place, this.stage);
  }
}

function showReward(label: { icon: string | null; title: string }, place: number, stage: number): void {
  const [, item, count] = ArenaData.getReardByRank(place, stage);
  label.icon = ResConfig.getUItemIconUrl(item);
  label.title = count;
}
