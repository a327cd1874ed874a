import { ComFunConfig } from '../core/ComFunConfig';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { QF_Window } from '../ui/framework/QF_Window';
import { ComSlot } from '../ui/widgets/ComSlot';
import { CharData } from './CharData';
import { PlayerHeadLogic } from './PlayerHeadLogic';

type Item = UiOf<'PlayerHead/PlayerHeadSelect.List_item'>;

const JOBS = [1, 2, 3, 4, 5] as const;

interface OwnedHero {
  id: number;
  potential: number;
}

/** The window where the player chooses one of his heroes as his head picture. */
export class PlayerHeadSelect extends QF_Window<'PlayerHead/PlayerHeadSelect'> {
  private job = 0;
  private listed: OwnedHero[] = [];
  private chosen: OwnedHero | null = null;

  constructor() {
    super('PlayerHead/PlayerHeadSelect');
    const { view } = this;
    const list = view.getChild('List');
    list.setVirtual();
    list.setRenderer(this, this.drawHero);
    list.on('clickitem', this, () => this.SelectedHero(list.selectedIndex));
    for (const job of JOBS) view.getChild(`btn_job${job}`).onClick(this, () => this.ShowHeroJob(job));
    view.getChild('btn_confirm').onClick(this, this.ChangeIcon);
  }

  override onDisplay(): boolean {
    super.onDisplay();
    this.chosen = ownHeroes().find((hero) => hero.id === CharData.getHeadId) ?? null;
    this.preview(CharData.getHeadId);
    const job = jobOf(CharData.getHeadId) || 1;
    this.view.setPage('Btn', job - 1);
    this.ShowHeroJob(job);
    return true;
  }

  override onHide(): void {
    super.onHide();
    this.view.getChild('List').numItems = 0;
  }

  /** Adds new heroes to the list. */
  protected override belongingsChanged(): void {
    this.fill();
    this.view.getChild('List').selectedIndex = this.listed.findIndex(({ id }) => id === this.chosen?.id);
  }

  private fill(): void {
    this.listed = ownHeroes().filter((hero) => jobOf(hero.id) === this.job);
    this.view.getChild('List').numItems = this.listed.length;
  }

  ShowHeroJob(job: number): void {
    this.job = job;
    this.fill();
    const list = this.view.getChild('List');
    list.selectedIndex = -1;
    list.scrollPane?.scrollTop();
    if (this.listed.length)
      this.SelectedHero(
        Math.max(
          this.listed.findIndex((hero) => hero.id === CharData.getHeadId),
          0,
        ),
      );
  }

  SelectedHero(index: number): void {
    const hero = this.listed[index];
    if (!hero) return;
    this.view.getChild('List').selectedIndex = index;
    this.chosen = hero;
    this.preview(hero.id);
  }

  ChangeIcon(): void {
    if (this.chosen) PlayerHeadLogic.changeHead(this.chosen.id);
    this.closeInterface();
  }

  private preview(heroId: number): void {
    ComFunConfig.createHeroSpineAni(this.view.getChild('headIcon'), null, heroId);
  }

  private drawHero(index: number, item: Item): void {
    const hero = this.listed[index];
    item.setPage('c_now', hero.id === CharData.getHeadId);
    item.getChild('btn_chatHead').getChild('back').url = ComSlot.ICON_BG[hero.potential + 1] ?? '';
    item.getChild('lod_icon').url = ResConfig.getHeroHeadUrl(hero.id);
  }
}

const ownHeroes = (): OwnedHero[] => Object.values(HeroData.getHero());

function jobOf(heroId: number): number {
  return TemplateReader.getTemplateById('Hero', heroId)?.job ?? 0;
}
