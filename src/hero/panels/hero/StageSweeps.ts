import { ComFunConfig } from '../../../core/ComFunConfig';
import { FunctionManage } from '../../../core/FunctionManage';
import { FunctionManageIdx } from '../../../core/FunctionManageIdx';
import { GameDataConfig } from '../../../core/GameDataConfig';
import { ManageBasis } from '../../../core/ManageBasis';
import { cityName } from '../../../core/names';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { UiOf } from '../../../engine/ui/UiComponent';
import type { UiText } from '../../../engine/ui/UiText';
import { CharData } from '../../../player/CharData';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { WorldMapLogic } from '../../../worldmap/WorldMapLogic';
import { HeroData } from '../../heroes/HeroData';
import { press } from '../shared/press';
import { type TrainingSlot } from './training';
import { sweepsFor, type TrainingStage } from './trainingStages';
import { MessageBoxKind } from '../../../core/MessageBoxKind';
import type { ObtainItemSwapData1 } from '../../../ui/widgets/ObtainItemSwapData1';

type StageRow = UiOf<'Hero3/HeroTrainingPopup_new.lst_drop_item'>;

const { RESOURCE_ID_FOOD } = GameDataConfig;
const SWEEPS_AT_ONCE = 10;
const ASK_SWEEP_TEXT = 212123;
const OPENS_AT_TEXT = 501092;
const STAGE_TEXT = 201207;

/** What the main button of a stage does; also the pages of "status". */
enum StageAction {
  SWEEP_UNTIL_ENOUGH,
  SWEEP_TEN_TIMES,
  /** The city of the stage is not cleared yet. */
  LOCKED,
  FIGHT,
}

/** Pages of "c_have": the list of stages, or a note until the game feature is unlocked. */
enum Stages {
  LIST,
  NOTE,
}

/** Why a sweep has ended. */
enum SweepEnd {
  FOUND_ENOUGH = 1,
  STOPPED_EARLY,
  DONE,
}

/** A request to sweep a stage, that is to repeat it without a fight. */
interface Sweep {
  stage: TrainingStage;
  count: number;
  /** Army food for all repetitions. For a search, for as many as it will probably need. */
  food: number;
  /** Whether the sweep ends as soon as the player has enough items. */
  isSearch?: boolean;
}

/** The training slot of a hero whose item the player is looking for. */
interface SoughtItem {
  readonly slot: TrainingSlot | undefined;
  readonly heroUid: number;
  /** Number of items that the player still lacks. */
  readonly missing: number;
  /** The window that shows the slot. */
  readonly panelID: number;
}

/**
 * The list of the stages (battles of the campaign) that drop an item for a hero's training. The player fights a stage,
 * or sweeps it (repeats it without a fight) if he has won it before. `fightOrSweep` and `sweepOnce` are called for the
 * two buttons of a stage.
 *
 * While the player lacks items, `fightOrSweep` searches: the sweep ends as soon as he has enough. Otherwise it repeats the
 * stage ten times, after a question.
 */
export class StageSweeps {
  private stages: TrainingStage[] = [];

  constructor(
    private readonly view: UiOf<'Hero3/HeroTrainingPopup_new'>,
    private readonly training: SoughtItem,
  ) {
    const list = view.getChild('lst_drop');
    list.setVirtual();
    list.setRenderer(this, this.drawStage);
  }

  /** Lists the stages that drop the item. */
  showStages(stages: TrainingStage[]): void {
    const { view } = this;
    this.stages = stages;
    // The campaign's battles against heroes, which drop the items.
    const isUnlocked = FunctionManage.inst.IsOpen(FunctionManageIdx.WMAP_HEROFIGHTING);
    const neededLevel = FunctionManage.inst.getOpenLV(FunctionManageIdx.WMAP_HEROFIGHTING);
    view.setPage('c_have', isUnlocked ? Stages.LIST : Stages.NOTE);
    view.getChild('text_prompt').text = TemplateReader.getLanguageById(OPENS_AT_TEXT, neededLevel);
    view.getChild('text_swCost').text = ComFunConfig.frameValue(CharData.armyFood);
    view.getChild('text_empty').visible = isUnlocked && !stages.length;
    view.getChild('lst_drop').numItems = stages.length;
  }

  private get lacksItems(): boolean {
    return this.training.missing > 0;
  }

  private actionOf(stage: TrainingStage): StageAction {
    if (stage.isLocked) return StageAction.LOCKED;
    if (!stage.stars) return StageAction.FIGHT;
    return this.lacksItems ? StageAction.SWEEP_UNTIL_ENOUGH : StageAction.SWEEP_TEN_TIMES;
  }

  /** Draws a stage with its rewards and the buttons that fight or sweep it. */
  private drawStage(index: number, row: StageRow): void {
    const stage = this.stages[index];
    row.setPage('status', this.actionOf(stage));
    row.setPage('c_bg', index % 2);
    row.getChild('title').text = TemplateReader.getLanguageById(STAGE_TEXT, [cityName(stage.cityID), stage.instanceID]);
    row.getChild('text_openlv').text = TemplateReader.getLanguageById(
      stage.isLocked ? Text.CITY_NOT_CLEARED : Text.NOT_CLEARED,
    );
    const rewardList = row.getChild('lst_item');
    rewardList.itemRenderer = (i: number, cell: UiOf<'Common/slot_small'>) =>
      ComSlot.setComSlot(cell, stage.rewards[i]);
    rewardList.numItems = stage.rewards.length;
    showFood(row.getChild('text_swCost'), stage.food);
    showFood(row.getChild('text_swCost2'), this.sweepManyCost(stage));
    row.getChild('lod_swCost').url = row.getChild('lod_swCost2').url = ResConfig.getUItemIconUrl(RESOURCE_ID_FOOD);

    // The main button fights the stage or sweeps it many times.
    const button = row.getChild('btn_go');
    const titles: Record<StageAction, string> = {
      [StageAction.SWEEP_UNTIL_ENOUGH]: TemplateReader.getLanguageById(Text.UNTIL_ENOUGH),
      [StageAction.SWEEP_TEN_TIMES]: TemplateReader.getLanguageById(Text.SWEEPS, SWEEPS_AT_ONCE),
      [StageAction.LOCKED]: '',
      [StageAction.FIGHT]: TemplateReader.getLanguageById(Text.FIGHT),
    };
    button.title = titles[this.actionOf(stage)];
    // A player who has not won any of the stages yet is shown where to begin.
    const isFirstToFight = index === 0 && this.stages.every(({ stars }) => !stars);
    button.setPage('c_ani', isFirstToFight);
    press(button, this, () => this.fightOrSweep(stage));
    press(row.getChild('btn_go2'), this, () => this.sweepOnce(stage));
  }

  private sweepManyCost(stage: TrainingStage): number {
    return stage.food * (this.lacksItems ? sweepsFor(this.training.missing, stage) : SWEEPS_AT_ONCE);
  }

  private sweepOnce(stage: TrainingStage): void {
    const canSweep = !stage.isLocked && stage.stars > 0;
    if (canSweep) this.confirmIfEnough(() => this.sendSweep({ stage, count: 1, food: stage.food }));
  }

  /**
   * Opens the battle of a stage that the player has not won yet. Sweeps other stages until he has enough items, or ten
   * times if he already has.
   */
  private fightOrSweep(stage: TrainingStage): void {
    // Before the campaign has loaded, `WorldMapData` is missing and all stages are locked.
    if (stage.isLocked) return;
    const hasReachedCity = !!ManageBasis.classes.WorldMapData.WCityDataS.get(stage.cityID);
    if (!hasReachedCity) return;
    const hasWon = !!stage.stars;
    if (!hasWon) {
      // The window with the battles of the city also shows what the training needs: the item and silver (`lackStr`).
      const { item, count, silver, slot } = this.training.slot!;
      openPanel(PanelManageIdx.MAP_HEROFIGHTING, {
        cityId: stage.cityID,
        itemId: item,
        itemNum: count,
        training: { heroUid: this.training.heroUid, heroTrainIdx: slot, lackStr: silver },
        fbid: stage.id,
      });
    } else if (this.lacksItems) {
      const affordableSweeps = Math.floor(CharData.armyFood / stage.food);
      this.sendSweep({ stage, count: affordableSweeps, food: this.sweepManyCost(stage), isSearch: true });
    } else
      this.confirmIfEnough(() => this.sendSweep({ stage, count: SWEEPS_AT_ONCE, food: SWEEPS_AT_ONCE * stage.food }));
  }

  /** Asks before a sweep that the training does not need, because the player already has enough items. */
  private confirmIfEnough(sweep: () => void): void {
    if (this.lacksItems) sweep();
    else
      openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
        state: MessageBoxKind.QUESTION,
        PanelId: this.training.panelID,
        content: TemplateReader.getLanguageById(ASK_SWEEP_TEXT),
        okHandler: Callback.of(null, sweep),
      });
  }

  /** Requests a sweep, or shows where to get the missing army food. */
  private sendSweep(sweep: Sweep): void {
    const { stage, count, food, isSearch } = sweep;
    // A search can begin with food for a single repetition.
    const foodToBegin = isSearch ? stage.food : food;
    if (CharData.armyFood < foodToBegin) {
      HeroData.getNeedItemFrom(RESOURCE_ID_FOOD, food);
      return;
    }
    // The text "item:count" ends the sweep early as soon as the player has found that many items.
    const itemsToFind = isSearch ? `${this.training.slot!.item}:${this.training.missing}` : '';
    WorldMapLogic.sendMopupInst(stage.id, count, itemsToFind, this.resultsOf(sweep));
  }

  /**
   * Returns a function that makes the data of the results window. The function is called when the reply arrives, with
   * the number of repetitions (`passes`).
   */
  private resultsOf({ stage, count, isSearch }: Sweep): (passes: number) => Partial<ObtainItemSwapData1> {
    const { item, count: neededItems, silver: neededSilver, slot } = this.training.slot!;
    const training = {
      neddItemID: item,
      neddItemNum: neededItems,
      heroTrainIdx: slot,
      heroUid: this.training.heroUid,
      lackStr: neededSilver,
    };
    const lackedItems = this.lacksItems;
    return (passes) => {
      // The server stops early if the army food runs out.
      let end = passes < count ? SweepEnd.STOPPED_EARLY : SweepEnd.DONE;
      if (isSearch) {
        const hasEnoughItems = CharData.getResValue(item) >= neededItems;
        end = hasEnoughItems ? SweepEnd.FOUND_ENOUGH : SweepEnd.STOPPED_EARLY;
      }
      const results = { fbid: stage.id, ...training, type: end };
      // `type2` lets the results window offer to train the hero, or to continue the sweep.
      return lackedItems ? { ...results, type2: end } : results;
    };
  }
}

/** Shows an amount of army food, in red if the player has less. */
function showFood(text: UiText, food: number): void {
  text.text = ComFunConfig.frameValue(food);
  text.color = CharData.armyFood < food ? GameDataConfig.RGB_C_JINGSHIHONGColor : GameDataConfig.RGB_C_ZiSeManZuLvColor;
}
