import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { heroName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitPlaces } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { levelIdsOf, opponentOf } from './duels';
import type { InstanceDFDetailData } from './InstanceDFDetailData';
import { InstanceDFDJLogic } from './InstanceDFDJLogic';

const NEEDS_LEVEL_TEXT = 920022;
const UNKNOWN = '？？？？';
const FIRST_TAB = 1;
const LEVELS_OF_ONE_LOOK = 3;

/**
 * Window with the levels of one hero's duels. Each level has an opponent. The hero can fight the next level, and sweep
 * those that he has won (win them again without a fight). A victory unlocks the next level only if the player's own level
 * is high enough. `showLevel` draws the hero, and the opponent of the selected level.
 */
export class InstanceDFDetail extends QF_Window<'FuBen/InstanceDFDetail'> {
  /** How far the hero has come, and his opponents. `duelChanged` updates them. */
  private duel!: Omit<InstanceDFDetailData, keyof ComPublicData>;
  /** The table row with the rewards and conditions of his levels. */
  private ladder!: RowOf<typeof TemplateReader.FB_DIANFENG>;
  /** Ids of his levels. The window counts them by their index, from 0. */
  private levels: number[] = [];
  /** Index of the level whose opponent is shown. */
  private selected = 0;

  constructor() {
    super('FuBen/InstanceDFDetail');
    const { view } = this;
    const list = view.getChild('lst_Select');
    list.setVirtual();
    list.setRenderer(this, this.drawLevel);
    view.getChild('btn_fight').onClick(this, this.fightOrSweep);
    view
      .getChild('btn_jump')
      .onClick(this, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: this.duel.id, tab: FIRST_TAB }));
  }

  /** Opens at the hero's next level. After a duel, the player returns to the list of all duels instead. */
  override onDisplay(record: InstanceDFDetailData): boolean {
    const ladder = TemplateReader.getTemplateById(TemplateReader.FB_DIANFENG, record.id);
    if (!ladder || record.isSceneBack) return false;
    super.onDisplay(record);
    this.duel = record;
    this.ladder = ladder;
    this.levels = levelIdsOf(record.id);
    const { idx: lastUnlocked } = record;
    this.selected = lastUnlocked;
    this.showLevel();
    this.view.getChild('lst_Select').scrollToView(lastUnlocked);
    GameEventManager.on(GameEventType.INSTANCE_DFDJ_REDPOINT, this, this.duelChanged);
    return true;
  }

  protected override belongingsChanged(): void {
    this.showLevel();
  }

  /** Updates the window, or closes it if the hero has no duel any more. */
  private duelChanged(): void {
    const duel = InstanceDFDJLogic.openDuel(this.duel.id);
    if (!duel) {
      this.closeWithPopups();
      return;
    }
    this.duel = InstanceDFDJLogic.detailOf(duel);
    this.showLevel();
  }

  private isWon(index: number): boolean {
    return index <= this.duel.hadIdx;
  }

  private isUnlocked(index: number): boolean {
    return index <= this.duel.idx;
  }

  /** Shows the hero and his opponent in the selected level, and the button to fight or sweep this level. */
  private showLevel(): void {
    const { view, duel, levels, selected } = this;
    const hero = HeroData.getHeroById(duel.id);
    view.getChild('com_heroL').getChild('lod_hero').url = ResConfig.getHeroHalfUrl(this.ladder.heroID);
    view.getChild('text_name_left').text = hero?.name ?? '';
    view.getChild('com_powerL').getChild('text_power').text = ComFunConfig.frameValue2(hero?.strength ?? 0);
    // While levels remain to be won, a button leads to the hero's page, where the player can make him stronger.
    view.getChild('btn_jump').visible = !this.isWon(levels.length - 1);

    const list = view.getChild('lst_Select');
    list.numItems = levels.length;
    list.selectedIndex = selected;

    const { heroId: opponent, power } = opponentOf(duel, levels[selected]);
    // The player sees the opponent's power as soon as the hero has won the level before.
    const isPowerKnown = this.isWon(selected - 1);
    view.getChild('com_heroR').getChild('lod_hero').url = ResConfig.getHeroHalfUrl(opponent);
    view.getChild('text_name_right').text = heroName(opponent);
    view.getChild('com_powerR').getChild('text_power').text = isPowerKnown ? ComFunConfig.frameValue2(power) : UNKNOWN;

    const button = view.getChild('btn_fight');
    button.visible = this.isUnlocked(selected);
    button.title = TemplateReader.getLanguageById(this.isWon(selected) ? Text.SWEEP : Text.FIGHT);
  }

  /** Draws a level with its rewards. The next locked one says which player level unlocks it. */
  private drawLevel(index: number, cell: UiOf<'FuBen/InstanceDFDetail.lst_Select_item'>): void {
    const isWon = this.isWon(index);
    const isLocked = !this.isUnlocked(index);
    const isFirstLocked = isLocked && this.isUnlocked(index - 1);
    cell.getChild('title1').text = TemplateReader.getLanguageById(Text.LEVEL_NUMBER) + (index + 1);
    cell.getChild('title2').text = `X${index + 1}`;
    cell.setPage('status', isLocked);
    cell.setPage('type', Math.floor(index / LEVELS_OF_ONE_LOOK));

    const neededLevel = Number(splitPlaces(this.ladder.fblv)[index]);
    const condition = cell.getChild('text_lv');
    condition.visible = isFirstLocked && CharData.lv < neededLevel;
    condition.text = TemplateReader.getLanguageById2(NEEDS_LEVEL_TEXT, neededLevel);

    // The souls come first, and are marked until the player has won the level once.
    const rewards = this.rewardsOf(index, isWon);
    const list = cell.getChild('list_reward');
    list.itemRenderer = (i: number, slot: UiOf<'FuBen/InstanceDFDetail.lst_Select_item.list_reward_item'>) => {
      const areSouls = i === 0;
      slot.setPage('c_first', areSouls && !isWon);
      ComSlot.setComSlot(slot.getChild('btn_item'), rewards[i]).setOnClickWithRow();
    };
    list.numItems = rewards.length;

    cell.offAll(this);
    cell.onClick(this, () => {
      this.selected = index;
      this.showLevel();
    });
  }

  /** Each victory in a level brings souls and talent stones of the hero, the first one more souls than later ones. */
  private rewardsOf(index: number, wasWonBefore: boolean): string[] {
    const { heroID: hero, FirstRewards, UsualRewards, rewards: talentStones } = this.ladder;
    const { COST_TYPE_ITEM, HERO_TALENT_STONE } = GameDataConfig;
    const souls = wasWonBefore ? UsualRewards : FirstRewards;
    const soulItem = TemplateReader.getTemplateById(TemplateReader.HERO, hero)?.needSoul;
    // Each column lists the amounts for all levels.
    const amountIn = (column: unknown) => splitPlaces(column)[index] ?? '0';
    return [
      `${COST_TYPE_ITEM}:${soulItem}:${amountIn(souls)}`,
      `${COST_TYPE_ITEM}:${HERO_TALENT_STONE + hero}:${amountIn(talentStones)}`,
    ];
  }

  /** Fights the selected level, or sweeps it (wins it again without a fight). */
  private fightOrSweep(): void {
    const { id, data } = this.duel;
    const level = this.levels[this.selected];
    this.closeInterface();
    if (this.isWon(this.selected)) InstanceDFDJLogic.sendDianFengMopUp(id, level);
    else InstanceDFDJLogic.fight({ heroId: id, data }, level);
  }
}
