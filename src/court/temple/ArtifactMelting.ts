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

const CHOOSE_FIRST_TEXT = 301003;
const CHOOSE_STONES_TEXT = 703097;
const HIGHEST_TEXT = 703098;
const ENOUGH_TEXT = 703099;
const OTHER_KIND_TEXT = 703100;
const ASK_FOR_LEVEL_TEXT = 703072;
const ASK_TEXT = 703101;

const levelRow = (level: number) =>
  TemplateReader.getTemplateById(TemplateReader.TEMPLE_STONELv, Math.min(level, MAX_STONE_LEVEL))!;
const experienceOf = ({ stoneExp, stoneLv }: StoneRecord) => stoneExp + levelRow(stoneLv).exp1;

/**
 * The melting page of an artifact: loose stones are melted into a stone that is set into the artifact, to raise its
 * level.
 */
export class ArtifactMelting {
  target: StoneRecord | undefined;
  meltStone: number[] = [];
  private meltAllExp = 0;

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

  clear(): void {
    this.meltStone = [];
    this.meltAllExp = this.target?.stoneExp ?? 0;
    this.showMeltExp();
  }

  build(chooses: boolean): void {
    const { stones, view } = this.window;
    if (chooses && !stones.stoneAt(stones.selected))
      stones.selected = stones.lastSelectIdx = SITES.find((site) => stones.stoneAt(site)) ?? 0;
    this.target = stones.stoneAt(stones.selected);
    this.clear();
    const currentStone = view.getChild('com_itemLeft');
    const nextStone = view.getChild('com_itemRight');
    for (const side of [currentStone, nextStone]) side.setPage('is_show', this.target ? 0 : 1);
    view.setPage('c_status', this.isTop);
    this.drawOffer();
    if (!this.target) return;
    const { funid, stoneLv } = this.target;
    const draw = (side: typeof currentStone, level: number) =>
      ComSlot.setComSlot(
        side.getChild('com_slot'),
        `${ComSlot.ITEM}:${Artifacts.getItemData(funid, level)!.id}:0`,
        false,
      ).setOnClick(false);
    draw(currentStone, stoneLv);
    draw(nextStone, stoneLv + 1);
  }

  /**
   * After an update, selects the same stones for melting again, except those that no longer exist. Does nothing if
   * another stone is to be raised now.
   */
  restoreSelection(target: StoneRecord | undefined, chosen: readonly number[]): void {
    const { tab, stones } = this.window;
    if (tab !== ArtifactTab.MELT || !this.target || this.isTop || this.target.stoneUid !== target?.stoneUid) return;
    this.select(stones.tempStoneAry.filter(({ stoneUid }) => chosen.includes(stoneUid)));
    this.window.view.getChild('lst_stone').refreshVirtualList();
  }

  private select(chosen: readonly StoneRecord[]): void {
    this.meltStone = chosen.map(({ stoneUid }) => stoneUid);
    this.meltAllExp = chosen.reduce((sum, stone) => sum + experienceOf(stone), this.target?.stoneExp ?? 0);
    this.showMeltExp();
  }

  drawOffer(): void {
    this.window.view.getChild('btn_getStone').enabled =
      !!this.target && !this.isTop && this.automaticChoice().length > 0;
  }

  private showMeltExp(): void {
    const bar = this.window.view.getChild('bar_stone');
    const { neededExperience: need } = this;
    bar.max = this.isTop ? 1 : need || 1;
    bar.value = this.isTop ? 1 : (this.target?.stoneExp ?? 0);
    bar.getChild('preview').width = need && !this.isTop ? Math.min(this.meltAllExp / need, 1) * (bar.width - 4) : 0;
    bar.getChild('title').text = this.isTop ? 'MAX' : `${this.meltAllExp}/${need}`;
  }

  /** Selects or deselects a stone of the list. */
  toggle(stone: StoneRecord): void {
    const selectedIndex = this.meltStone.indexOf(stone.stoneUid);
    if (this.isTop) prompt(HIGHEST_TEXT);
    else if (selectedIndex >= 0) {
      this.meltStone.splice(selectedIndex, 1);
      this.meltAllExp -= experienceOf(stone);
    } else if (this.meltAllExp >= this.neededExperience) prompt(ENOUGH_TEXT);
    else if (stone.funid !== this.target!.funid) prompt(OTHER_KIND_TEXT);
    else {
      this.meltStone.push(stone.stoneUid);
      this.meltAllExp += experienceOf(stone);
    }
    this.window.view.getChild('lst_stone').refreshVirtualList();
    this.showMeltExp();
  }

  private selectTips(): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.HIDEABLE_QUESTION,
      popupID: MessageBoxID.TEMPLE_ARTIFACT,
      content: this.target
        ? TemplateReader.getLanguageById2(ASK_FOR_LEVEL_TEXT, this.target.stoneLv)
        : TemplateReader.getLanguageById(ASK_TEXT),
      okHandler: Callback.of(this, this.getSelectStone),
    });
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
    let sum = this.target?.stoneExp ?? 0;
    return this.materials.filter((stone) => {
      if (sum >= this.neededExperience || stone.stoneExp || stone.stoneLv > this.target!.stoneLv) return false;
      sum += experienceOf(stone);
      return true;
    });
  }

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

  private OpenDetails(field: 'bagStoneUID' | 'nextStoneUID'): void {
    if (this.target) openPanel(PanelManageIdx.TEMPLE_ARTIFACT_STONE_INFO, { [field]: this.target.stoneUid });
  }
}
