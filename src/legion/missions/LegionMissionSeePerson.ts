import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx as P } from '../../core/PanelManageIdx';
import { splitList } from '../../core/splitList';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import type { UiComponent, UiOf } from '../../engine/ui/UiComponent';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { LegionData } from '../LegionData';
import { LegionLogic } from '../LegionLogic';
import type { LegionMission_PersonItem } from '../LegionMission_Person';
import { fillMarkedRewards, PERFECT_OWN_MARK } from '../markedRewards';
import { wishesOf } from '../personMissions';
import { finishPrice, WishPage } from './missionRules';
import { showOwnHero } from './ownHeroSlot';
import { MessageBoxKind } from '../../core/MessageBoxKind';

const ASK_FINISH_TEXT = 601731;
const UNDER_WAY_PAGE = 1;
const RETURNED_PAGE = 2;

/** Details of a mission under way: time left, rewards, and the price for finishing it at once. */
export class LegionMissionSeePerson extends QF_Window<'Common/com_presontask_infor'> {
  /** Ids of the missions under way. When the reward of one is claimed, the next one is shown. */
  private ids: number[] = [];

  constructor() {
    super('Common/com_presontask_infor');
    this.view.getChild('btn_get').onClick(this, () => this.claim());
    this.view.getChild('btn_quick').onClick(this, this.askToFinish);
  }

  /** `record.param` has the ids of the missions that the window shows one after the other, joined by ":". */
  override onDisplay(record: ComPublicData): boolean {
    this.ids = splitList(String(record.param), ':').map(Number);
    if (!this.mission) return false;
    super.onDisplay(record);
    this.update();
    GameEventManager.on(GameEventType.LEGION_MISSION_PERSON_UPDATE, this, this.update);
    GameEventManager.on(GameEventType.EVENT_PUBLIC_TIMER_1S, this, this.updateTime);
    return true;
  }

  protected override belongingsChanged(): void {
    this.update();
  }

  /** Shows the mission with its heroes, its wishes and its rewards. The perfect reward is grey if a wish is not met. */
  private update(): void {
    const { mission, view } = this;
    if (!mission) {
      this.closeInterface();
      return;
    }

    const { name, rewards, rewards_perfect: perfect } = mission.row;
    const wishes = wishesOf(mission);
    this.setTitle({ strTitle: name });
    view.getChild('lis_question').itemRenderer = (index, item: UiOf<'Common/mission_wish'>) => {
      item.setPage('c_state', wishes[index].isMet ? WishPage.MET : WishPage.OPEN);
      item.getChild('text_message').text = wishes[index].text;
    };
    view.getChild('lis_question').numItems = wishes.length;

    // The rewards for a perfect mission come first and are marked.
    fillMarkedRewards(view.getChild('lis_reward1'), [perfect, rewards].filter(Boolean).join(','), {
      perfect,
      mark: PERFECT_OWN_MARK,
      isLost: !wishes.every(({ isMet }) => isMet),
    });

    const heroes = view.getChild('lis_hero');
    heroes.itemRenderer = (index, slot: UiComponent) => showOwnHero(slot, mission.aryHeroID[index]);
    heroes.numItems = mission.aryHeroID.length;
    this.updateTime();
  }

  /** Updates the time until the heroes return, and the price for finishing the mission at once. */
  private updateTime(): void {
    const { mission, view } = this;
    if (!mission) return;
    const { time: totalSeconds } = mission.row;
    const secondsLeft = Math.max(0, mission.finishTime - CharData.time);
    view.setPage('c_type', secondsLeft ? UNDER_WAY_PAGE : RETURNED_PAGE);
    view.getChild('pro_time').max = totalSeconds;
    view.getChild('pro_time').value = totalSeconds - secondsLeft;
    view.getChild('text_time').text = ComFunConfig.frameTime(secondsLeft);
    view.getChild('text_cost').text = String(priceOf(mission));
  }

  /** Asks before the player pays for bringing his heroes back at once. */
  private askToFinish(): void {
    if (!this.mission) return;
    openPanel(P.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.LEGION_MISSION_PERSON,
      price: priceOf(this.mission),
      // When the mission ends by itself, the confirmation window closes: the player would pay for nothing.
      about: () => !!this.mission && this.mission.finishTime > CharData.time,
      content: TemplateReader.getLanguageById2(ASK_FINISH_TEXT, priceOf(this.mission)),
      okHandler: Callback.of(this, this.finish),
    });
  }

  private finish(): void {
    // The price may have fallen since the question.
    const price = this.mission ? priceOf(this.mission) : 0;
    const itemID = GameDataConfig.RESOURCE_ID_GOLD;
    if (CharData.getResValue(itemID) >= price) this.claim({ paysGold: true });
    else openPanel(P.COMMON_ITEM_ACCESSPOPUP, { itemID, demandNum: price });
  }

  /** Claims the reward, with `paysGold` before the heroes have returned. */
  private claim({ paysGold = false } = {}): void {
    const rewards = this.view.getChild('lis_reward1');
    if (this.mission) LegionLogic.sendGetPersonReward(this.mission.id, Number(paysGold), rewards);
  }

  /** The first of the requested missions whose reward has not been claimed. */
  private get mission(): LegionMission_PersonItem | undefined {
    const missionsUnderWay = LegionData.inst.m_pLegionMission_Person.aryItem.filter(
      ({ aryHeroID }) => aryHeroID.length,
    );
    return this.ids.flatMap((id) => missionsUnderWay.find((mission) => mission.id === id) ?? [])[0];
  }
}

const priceOf = (mission: LegionMission_PersonItem): number =>
  finishPrice(mission.row, mission.finishTime - CharData.time);
