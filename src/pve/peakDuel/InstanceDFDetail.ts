import { ComFunConfig } from '../../core/ComFunConfig';
import type { ComPublicData } from '../../core/ComPublicData';
import { GameDataConfig } from '../../core/GameDataConfig';
import { GameEventManager } from '../../core/GameEventManager';
import { GameEventType } from '../../core/GameEventType';
import { heroName } from '../../core/names';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { ResConfig } from '../../core/ResConfig';
import { splitList, splitPlaces } from '../../core/splitList';
import { type RowOf, TemplateReader } from '../../core/TemplateReader';
import { Text } from '../../core/texts';
import type { UiOf } from '../../engine/ui/UiComponent';
import { HeroData } from '../../hero/heroes/HeroData';
import { CharData } from '../../player/CharData';
import { QF_Window } from '../../ui/framework/QF_Window';
import { ComSlot } from '../../ui/widgets/ComSlot';
import type { InstanceDFDetailData } from './InstanceDFDetailData';
import { InstanceDFDJLogic, opponentOf } from './InstanceDFDJLogic';

const NEEDS_LEVEL_TEXT = 920022;
const UNKNOWN = '？？？？';
const REWARDS = 2;

/**
 * Window with the levels of one hero's duels. Won levels can be swept (won again without a fight), and the next level
 * can be fought.
 */
export class InstanceDFDetail extends QF_Window<'FuBen/InstanceDFDetail'> {
  private duel!: Omit<InstanceDFDetailData, keyof ComPublicData>;
  private ladder!: RowOf<typeof TemplateReader.FB_DIANFENG>;
  private levels: number[] = [];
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
      .onClick(this, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: this.duel.id, tab: 1 }));
  }

  override onDisplay(record: InstanceDFDetailData): boolean {
    const ladder = TemplateReader.getTemplateById(TemplateReader.FB_DIANFENG, record.id);
    if (!ladder || record.isSceneBack) return false;
    super.onDisplay(record);
    this.duel = record;
    this.ladder = ladder;
    this.levels = splitList(ladder.InstStr).map(Number);
    this.selected = record.idx;
    this.showLevel();
    this.view.getChild('lst_Select').scrollToView(record.idx);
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

  private showLevel(): void {
    const { view, selected } = this;
    const { id, idx, hadIdx } = this.duel;
    const hero = HeroData.getHeroById(id);
    view.getChild('com_heroL').getChild('lod_hero').url = ResConfig.getHeroHalfUrl(this.ladder.heroID);
    view.getChild('text_name_left').text = hero?.name ?? '';
    view.getChild('com_powerL').getChild('text_power').text = ComFunConfig.frameValue2(hero?.strength ?? 0);
    view.getChild('btn_jump').visible = hadIdx + 1 < this.levels.length;
    const list = view.getChild('lst_Select');
    list.numItems = this.levels.length;
    list.selectedIndex = selected;
    const { heroId, power } = opponentOf(this.duel, this.levels[selected]);
    view.getChild('com_heroR').getChild('lod_hero').url = ResConfig.getHeroHalfUrl(heroId);
    view.getChild('text_name_right').text = heroName(heroId);
    view.getChild('com_powerR').getChild('text_power').text =
      selected > hadIdx + 1 ? UNKNOWN : ComFunConfig.frameValue2(power);
    const button = view.getChild('btn_fight');
    button.visible = selected <= idx;
    button.title = TemplateReader.getLanguageById(selected <= hadIdx ? Text.SWEEP : Text.FIGHT);
  }

  private drawLevel(index: number, cell: UiOf<'FuBen/InstanceDFDetail.lst_Select_item'>): void {
    const { ladder } = this;
    const { idx, hadIdx } = this.duel;
    cell.getChild('title1').text = TemplateReader.getLanguageById(Text.LEVEL_NUMBER) + (index + 1);
    cell.getChild('title2').text = `X${index + 1}`;
    cell.setPage('status', index > idx);
    const needed = Number(splitPlaces(ladder.fblv)[index]);
    const level = cell.getChild('text_lv');
    level.visible = index === idx + 1 && CharData.lv < needed;
    level.text = TemplateReader.getLanguageById2(NEEDS_LEVEL_TEXT, needed);
    const isWon = index <= hadIdx;
    const amount = (column: unknown) => splitPlaces(column)[index] ?? '0';
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, ladder.heroID);
    const rewards = [
      `3:${hero?.needSoul}:${amount(isWon ? ladder.UsualRewards : ladder.FirstRewards)}`,
      `3:${GameDataConfig.HERO_TALENT_STONE + ladder.heroID}:${amount(ladder.rewards)}`,
    ];
    const list = cell.getChild('list_reward');
    list.itemRenderer = (i: number, slot: UiOf<'FuBen/InstanceDFDetail.lst_Select_item.list_reward_item'>) => {
      slot.setPage('c_first', i === 0 && !isWon);
      ComSlot.setComSlot(slot.getChild('btn_item'), rewards[i]).setOnClickWithRow();
    };
    list.numItems = REWARDS;
    cell.offAll(this);
    cell.onClick(this, () => {
      this.selected = index;
      this.showLevel();
    });
  }

  private fightOrSweep(): void {
    const { id, hadIdx, data } = this.duel;
    const level = this.levels[this.selected];
    this.closeInterface();
    if (this.selected <= hadIdx) InstanceDFDJLogic.sendDianFengMopUp(id, level);
    else InstanceDFDJLogic.fight({ heroId: id, data }, level);
  }
}
