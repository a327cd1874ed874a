import { guideDone } from '../../core/guide';
import { MessageBoxID } from '../../core/MessageBoxID';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { prompt } from '../../core/prompt';
import { SysGameConfig } from '../../core/SysGameConfig';
import { TemplateReader } from '../../core/TemplateReader';
import { Callback } from '../../engine/Callback';
import { ComSlot } from '../../ui/widgets/ComSlot';
import { SITES, MAX_STONE_LEVEL } from '../artifactRules';
import { type StoneRecord } from '../ownArtifacts';
import { TempleArtifactLogic as Artifacts } from '../TempleArtifactLogic';
import { ArtifactTab } from './records';
import type { TempleArtifactDetail } from './TempleArtifactDetail';
import { MessageBoxKind } from '../../core/MessageBoxKind';
import type { UiOf } from '../../engine/ui/UiComponent';

const CHOOSE_FIRST_TEXT = 301003;
const CHOOSE_STONES_TEXT = 703097;
const HIGHEST_TEXT = 703098;
const ENOUGH_TEXT = 703099;
const OTHER_KIND_TEXT = 703100;
const ASK_FOR_LEVEL_TEXT = 703072;
const ASK_TEXT = 703101;
/** Width in pixels of the bar's border on each side. */
const BAR_BORDER = 2;

/** Pages of the controller `is_show` of a slot. */
enum Slot {
  STONE,
  EMPTY,
}

const levelRow = (level: number) =>
  TemplateReader.getTemplateById(TemplateReader.TEMPLE_STONELv, Math.min(level, MAX_STONE_LEVEL))!;
/** Experience that a stone gives when it is melted. */
const experienceOf = ({ stoneExp, stoneLv }: StoneRecord) => stoneExp + levelRow(stoneLv).exp1;

/**
 * The melting page of an artifact: loose stones are melted into a stone that is set into the artifact (`target`), to raise
 * its level. `build` shows this stone and its next level. The player selects the stones to melt one by one (`toggle`) or
 * lets the game select them (`getSelectStone`), and the bar shows how much experience they bring. `MeltStone` sends them.
 * After the reply, the window calls `build` again, and then `restoreSelection`.
 */
export class ArtifactMelting {
  /** The stone to raise. `build` sets it to the stone in the selected site. */
  target: StoneRecord | undefined;
  /** Uids of the loose stones that are selected for melting. */
  meltStone: number[] = [];

  constructor(private readonly window: TempleArtifactDetail) {}

  bind(): void {
    const { view } = this.window;
    view.getChild('btn_getStone').onClick(this, this.selectTips);
    view.getChild('btn_combine').onClick(this, this.MeltStone);
    view.getChild('com_itemLeft').onClick(this, () => this.OpenDetails('bagStoneUID'));
    view.getChild('com_itemRight').onClick(this, () => this.OpenDetails('nextStoneUID'));
  }

  get isTop(): boolean {
    return (this.target?.stoneLv ?? 0) >= MAX_STONE_LEVEL;
  }

  private get neededExperience(): number {
    return this.target ? levelRow(this.target.stoneLv + 1).exp : 0;
  }

  /** Experience that the stone to raise would have after melting the selected stones. */
  private get meltAllExp(): number {
    const materials = this.meltStone.flatMap((uid) => Artifacts.getItOnBody(uid) ?? []);
    return materials.reduce((sum, stone) => sum + experienceOf(stone), this.target?.stoneExp ?? 0);
  }

  /** Deselects all stones. */
  clear(): void {
    this.meltStone = [];
    this.showMeltExp();
  }

  /** If the selected site is empty, selects the first one that has a stone. */
  selectFilledSite(): void {
    const { stones } = this.window;
    const isSiteEmpty = !stones.stoneAt(stones.selected);
    if (isSiteEmpty) stones.select(SITES.find((site) => stones.stoneAt(site)) ?? 0);
  }

  /** Prepares the stone of the selected site to be raised, and shows it at its present and its next level. */
  build(): void {
    const { stones, view } = this.window;
    this.target = stones.stoneAt(stones.selected);
    this.clear();
    const currentStone = view.getChild('com_itemLeft');
    const nextStone = view.getChild('com_itemRight');
    for (const slot of [currentStone, nextStone]) slot.setPage('is_show', this.target ? Slot.STONE : Slot.EMPTY);
    view.setPage('c_status', this.isTop);
    this.enableStoneSelection();
    if (!this.target) return;
    const { funid: kind, stoneLv: level } = this.target;
    this.drawStone(currentStone, kind, level);
    this.drawStone(nextStone, kind, level + 1);
  }

  private drawStone(slot: UiOf<'Temple/stone_slot'>, kind: number, level: number): void {
    const item = Artifacts.getItemData(kind, level)!;
    ComSlot.setComSlot(slot.getChild('com_slot'), `${ComSlot.ITEM}:${item.id}:0`, false).setOnClick(false);
  }

  private select(chosen: readonly StoneRecord[]): void {
    this.meltStone = chosen.map(({ stoneUid }) => stoneUid);
    this.showMeltExp();
  }

  /** Enables the button that selects stones automatically if there are stones that it would select. */
  enableStoneSelection(): void {
    this.window.view.getChild('btn_getStone').enabled =
      !!this.target && !this.isTop && this.automaticChoice().length > 0;
  }

  /** Shows the experience of the stone to raise, and as a preview how much it would have after melting. */
  private showMeltExp(): void {
    const bar = this.window.view.getChild('bar_stone');
    const preview = bar.getChild('preview');
    const title = bar.getChild('title');
    if (this.isTop) {
      bar.max = 1;
      bar.value = 1;
      preview.width = 0;
      title.text = 'MAX';
      return;
    }
    const { neededExperience, meltAllExp: experienceAfterMelting } = this;
    const fullWidth = bar.width - 2 * BAR_BORDER;
    bar.max = neededExperience || 1;
    bar.value = this.target?.stoneExp ?? 0;
    preview.width = neededExperience ? Math.min(experienceAfterMelting / neededExperience, 1) * fullWidth : 0;
    title.text = `${experienceAfterMelting}/${neededExperience}`;
  }

  /**
   * Selects or deselects a loose stone for melting. Only stones of the same kind as the stone to raise can be selected,
   * and no more than its next level needs.
   */
  toggle(stone: StoneRecord): void {
    const selectedIndex = this.meltStone.indexOf(stone.stoneUid);
    const isSelected = selectedIndex >= 0;
    const isEnough = this.meltAllExp >= this.neededExperience;
    if (this.isTop) prompt(HIGHEST_TEXT);
    else if (isSelected) this.meltStone.splice(selectedIndex, 1);
    else if (isEnough) prompt(ENOUGH_TEXT);
    else if (stone.funid !== this.target!.funid) prompt(OTHER_KIND_TEXT);
    else this.meltStone.push(stone.stoneUid);
    this.window.view.getChild('lst_stone').refreshVirtualList();
    this.showMeltExp();
  }

  /** Asks before stones are selected automatically, unless the player has switched this question off. */
  private selectTips(): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.TEMPLE_ARTIFACT,
      content: this.target
        ? TemplateReader.getLanguageById2(ASK_FOR_LEVEL_TEXT, this.target.stoneLv)
        : TemplateReader.getLanguageById(ASK_TEXT),
      okHandler: Callback.of(this, this.getSelectStone),
    });
    // Ends the tutorial step that has led the player here.
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
  }

  /** Loose stones of the same kind as the stone to raise, the lowest level first. */
  private get materials(): StoneRecord[] {
    return this.target ? [...Artifacts.getFunidStone(this.target.funid)].sort((a, b) => a.stoneLv - b.stoneLv) : [];
  }

  /**
   * The stones that automatic selection takes: lowest level first, without experience of their own, not above the level
   * of the stone to raise, and no more than needed.
   */
  private automaticChoice(): StoneRecord[] {
    const { target, neededExperience } = this;
    if (!target) return [];
    const chosen: StoneRecord[] = [];
    let experience = target.stoneExp;
    for (const stone of this.materials) {
      if (experience >= neededExperience) break;
      const isValuable = stone.stoneExp > 0 || stone.stoneLv > target.stoneLv;
      if (isValuable) continue;
      chosen.push(stone);
      experience += experienceOf(stone);
    }
    return chosen;
  }

  /** Selects stones for melting automatically, after the player has agreed. */
  private getSelectStone(): void {
    this.select(this.automaticChoice());
    const { view, stones } = this.window;
    // Sorted so that the selected stones are at the top of the list.
    stones.show(this.materials);
    if (stones.tempStoneAry.length) view.getChild('lst_stone').scrollToView(0);
    if (SysGameConfig.GUIDE_ONGOING) guideDone();
  }

  private MeltStone(): void {
    if (!this.target) prompt(CHOOSE_FIRST_TEXT);
    else if (!this.meltStone.length) prompt(CHOOSE_STONES_TEXT);
    else Artifacts.sendWeaponSwallow({ masterStone: this.target.stoneUid, deputyStone: this.meltStone });
  }

  /**
   * After an update, selects the same stones for melting again, except those that no longer exist. Does nothing if
   * another stone is to be raised now.
   */
  restoreSelection(target: StoneRecord | undefined, chosen: readonly number[]): void {
    const { tab, stones } = this.window;
    const canMelt = tab === ArtifactTab.MELT && !!this.target && !this.isTop;
    const isSameTarget = this.target?.stoneUid === target?.stoneUid;
    if (!canMelt || !isSameTarget) return;
    this.select(stones.tempStoneAry.filter(({ stoneUid }) => chosen.includes(stoneUid)));
    this.window.view.getChild('lst_stone').refreshVirtualList();
  }

  private OpenDetails(field: 'bagStoneUID' | 'nextStoneUID'): void {
    if (this.target) openPanel(PanelManageIdx.TEMPLE_ARTIFACT_STONE_INFO, { [field]: this.target.stoneUid });
  }
}
