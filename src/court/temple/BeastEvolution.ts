import { ComFunConfig } from '../../core/ComFunConfig';
import { guideDone } from '../../core/guide';
import { readProps } from '../../core/readProps';
import { SysGameConfig } from '../../core/SysGameConfig';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { AutoStep } from '../../player/AutoStep';
import { CharData } from '../../player/CharData';
import { PlayerLogic } from '../../player/PlayerLogic';
import { floatLines, propChanges } from '../../player/props';
import { Proto } from '../../proto/Proto';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { payOrSource, showSource } from '../../ui/widgets/costLine';
import { hasNoBeast, stepRow } from './beasts';
import { type AttributeLine, attributeLines } from './beastAttributes';

const STEPS_PER_TIER = 10;
const BAR_MS = 400;
const MS_BETWEEN_EVOLUTIONS = 550;

/** Pages of the controller `c_Show`: the evolution that all beasts share. */
enum Evolution {
  /** The page also has the attributes of the next tier. */
  BEFORE_NEXT_TIER,
  IN_LAST_TIER,
  COMPLETE,
  NO_BEAST,
}

/** Pages of the controller `c_max` of a row with an attribute. */
enum AttributeRow {
  WITH_NEXT_VALUE,
  WITHOUT_NEXT_VALUE = 2,
}

/**
 * The evolution that all god beasts of the player share. Paying brings experience, which leads from step to step. Each
 * step gives attributes, and ten steps make a tier, which unlocks skills. Steps are counted through all tiers: step 11
 * is the first one of tier 2. `stepRow` returns the table row of a step.
 *
 * `evolve` pays once, and `automatic` repeats that until a new tier is reached. After each reply, the page calls
 * `update`.
 */
export class BeastEvolution {
  private readonly automatic = new AutoStep(
    Proto.API.ProtoPlayer_PlayerMountUpRankReq,
    () => this.evolve(),
    MS_BETWEEN_EVOLUTIONS,
  );
  /** Whether automatic evolution was running when the player last pressed on the page. */
  private wasRunningOnPress = false;
  /** The step when the page was last drawn; 0 before that. */
  private shownStep = 0;
  private lines: AttributeLine[] = [];

  constructor(private readonly view: UiOf<'Temple/TempleGodBeastPart'>) {
    view.getChild('lst_prop').setRenderer(this, this.drawProp);
    view.on('down', this, this.stopEvolvingOnPress);
    view.getChild('btn_Evolution_ltx').onClick(this, this.evolve);
    view.getChild('btn_OneKeyEvolution_ltx').onClick(this, this.startEvolving);
    // `false`: shows where to get the item, but not how many are needed.
    view.getChild('com_cost').onClick(this, () => this.price && showSource(this.price, false));
  }

  /**
   * Shows the evolution of these beasts: the tier, the experience, the price of the next step, and the attributes. New
   * experience and attributes are animated unless `immediate` is true.
   */
  update(beastIds: readonly number[], immediate: boolean): void {
    const { view } = this;
    const { Idx: step, Exp: experienceInTier } = CharData.mount;
    const [presentRow, nextRow] = [stepRow(step), stepRow(step + 1)];
    const isComplete = !nextRow;
    const hasNewTier = step !== this.shownStep && isFirstOfTier(step);
    if (hasNewTier || isComplete) this.automatic.stop();

    view.getChild('text_probability').text = TemplateReader.getLanguageById2(Text.CHANCE_OF, chanceOf(presentRow));
    const nextTierRow = nextRow && firstStepAfterTier(nextRow.lv);
    view.setPage('c_Show', evolutionPage({ isComplete, hasNextTier: !!nextTierRow }));
    // When the evolution is complete, the bar shows what the last step has needed.
    const rowInBar = (nextRow ?? presentRow)!;
    this.drawBar(immediate, experienceOfTier(rowInBar), experienceInTier);
    this.drawCost();
    const tier = presentRow?.lv ?? 0;
    this.drawTier(tier);

    // The player gets evolution step 1 with his first beast. Until then, show the attributes of this step.
    const presentAttributes = stepRow(step || 1)?.prop ?? '';
    this.lines = attributeLines(beastIds, presentAttributes, nextTierRow?.prop);
    view.getChild('lst_prop').numItems = this.lines.length;

    // Texts that float up show how the attributes have grown since the page was last drawn.
    const hadStepBefore = this.shownStep > 0;
    if (!immediate && hadStepBefore && step !== this.shownStep)
      floatLines(propChanges(readProps(stepRow(this.shownStep)?.prop), readProps(presentRow?.prop)));
    this.shownStep = step;
  }

  /** Called when the page is hidden. */
  stop(): void {
    this.automatic.stop();
  }

  // Drawing

  private drawTier(tier: number): void {
    const sign = this.view.getChild('com_lv');
    const isHighestTier = tier === TemplateReader.getTemplateArray(TemplateReader.HORSELV).at(-1)!.lv;
    sign.setPage('c_lv', isHighestTier);
    sign.getChild('com_LvText').getChild('text_lv').text = String(tier);
  }

  /** Runs the bar to the new experience. When a new tier is reached, the bar fills completely and then starts again. */
  private drawBar(immediate: boolean, neededExperience: number, experience: number): void {
    const bar = this.view.getChild('com_bar').getChild('bar_1');
    if (immediate || experience === bar.value) {
      this.setBar(neededExperience, experience);
      return;
    }
    const isNewTier = experience < bar.value;
    if (isNewTier) {
      const showNewTier = Callback.of(null, () => this.setBar(neededExperience, experience));
      bar.tweenValue(bar.max, BAR_MS, showNewTier);
      this.drawBarTitle(bar.max, bar.max);
    } else {
      bar.tweenValue(experience, BAR_MS);
      this.drawBarTitle(experience, bar.max);
    }
  }

  private setBar(max: number, value: number): void {
    const bar = this.view.getChild('com_bar').getChild('bar_1');
    bar.max = max;
    bar.value = value;
    this.drawBarTitle(value, max);
  }

  private drawBarTitle(experience: number, neededExperience: number): void {
    const text = `${Math.round(experience)}/${Math.round(neededExperience)}`;
    this.view.getChild('com_bar').getChild('title').text = text;
  }

  /** Shows the price of the next step. Also called when the player's items have changed. */
  drawCost(): void {
    const { price } = this;
    if (!price) return;
    const label = this.view.getChild('com_cost');
    ComSlot.setComSlot(label.getChild('icon'), price, false).setOnClick(false);
    label.title = ComFunConfig.frameColorCurrItem2(price);
  }

  private drawProp(index: number, row: UiOf<'Temple/beast_prop'>): void {
    const { name, now: present, next } = this.lines[index];
    row.setPage('c_max', next === undefined ? AttributeRow.WITHOUT_NEXT_VALUE : AttributeRow.WITH_NEXT_VALUE);
    row.getChild('title').text = name;
    row.getChild('text_attributesNum0').text = present;
    row.getChild('text_attributesNum1').text = next ?? '';
  }

  // Taps

  /** Price of the next evolution step; empty after the last one. */
  private get price(): string {
    return stepRow(CharData.mount.Idx + 1)?.cost ?? '';
  }

  /**
   * A press anywhere stops automatic evolution. `wasRunningOnPress` keeps a press on the button for automatic evolution
   * from starting it again.
   */
  private stopEvolvingOnPress(): void {
    this.wasRunningOnPress = this.automatic.running;
    this.automatic.stop();
  }

  /** Pays for one evolution. Returns false if the player cannot pay or the evolution is complete. */
  private evolve(): boolean {
    if (!this.price || !payOrSource(this.price)) return false;
    PlayerLogic.sendMountUpRan();
    return true;
  }

  /** Starts automatic evolution, unless the press on the button has just stopped it. */
  private startEvolving(): void {
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
    if (!this.wasRunningOnPress) this.automatic.start();
  }
}

const isFirstOfTier = (step: number) => step % STEPS_PER_TIER === 1;
/** Row of the first step of the tier that follows; undefined after the last tier. */
const firstStepAfterTier = (tier: number) => stepRow(STEPS_PER_TIER * tier + 1);
/** Experience for all steps of a tier. All its steps need the same. */
const experienceOfTier = ({ exp }: RowOf<'HorseLv'>) => STEPS_PER_TIER * exp;

function evolutionPage({ isComplete, hasNextTier }: { isComplete: boolean; hasNextTier: boolean }): Evolution {
  if (hasNoBeast()) return Evolution.NO_BEAST;
  if (isComplete) return Evolution.COMPLETE;
  return hasNextTier ? Evolution.BEFORE_NEXT_TIER : Evolution.IN_LAST_TIER;
}

/** Chance of an evolution, in percent with one decimal. `showRate` is in hundredths of a percent. */
const chanceOf = (row: ReturnType<typeof stepRow>) => Math.floor((row?.showRate ?? 0) / 10) / 10;
