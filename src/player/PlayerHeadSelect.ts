import { ComFunConfig } from '../core/ComFunConfig';
import { ResConfig } from '../core/ResConfig';
import { TemplateReader } from '../core/TemplateReader';
import type { UiOf } from '../engine/ui/UiComponent';
import { HeroData } from '../hero/heroes/HeroData';
import { ownHeroHalo } from '../hero/heroes/ownHeroHalo';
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

  /** Shows the player's present head, and the heroes with the same job. */
  override onDisplay(): boolean {
    super.onDisplay();
    const headId = CharData.getHeadId;
    this.chosen = ownHeroes().find((hero) => hero.id === headId) ?? null;
    this.preview(headId);
    // If the portrait shows no hero with a job, begins with the first job.
    const job = jobOf(headId) || JOBS[0];
    // Selects the button of the job. Jobs are numbered from 1, pages from 0.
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
    this.fillList();
    this.view.getChild('List').selectedIndex = this.listed.findIndex(({ id }) => id === this.chosen?.id);
  }

  private fillList(): void {
    this.listed = ownHeroes().filter((hero) => jobOf(hero.id) === this.job);
    this.view.getChild('List').numItems = this.listed.length;
  }

  /** Lists the heroes of a job. Selects the player's present head, or the first hero if it has another job. */
  ShowHeroJob(job: number): void {
    this.job = job;
    this.fillList();
    const list = this.view.getChild('List');
    list.selectedIndex = -1;
    list.scrollPane?.scrollTop();
    const headIndex = this.listed.findIndex((hero) => hero.id === CharData.getHeadId);
    if (this.listed.length) this.SelectedHero(Math.max(headIndex, 0));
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
    const { view } = this;
    ComFunConfig.createHeroSpineAni(view.getChild('headIcon'), null, heroId);
    view.getChild('lod_halo').url = ownHeroHalo(heroId);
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
