import { explain } from '../../../core/explain';
import { BattleConfig } from '../../../battle/sim/BattleConfig';
import { ComFunConfig } from '../../../core/ComFunConfig';
import { GameEventManager } from '../../../core/GameEventManager';
import { num } from '../../../core/num';
import { openPanel } from '../../../core/openPanel';
import { PanelManageIdx } from '../../../core/PanelManageIdx';
import { ResConfig } from '../../../core/ResConfig';
import { Setting } from '../../../core/settings';
import { TemplateReader } from '../../../core/TemplateReader';
import { Text } from '../../../core/texts';
import { Callback } from '../../../engine/Callback';
import type { UiOf } from '../../../engine/ui/UiComponent';
import { CharData } from '../../../player/CharData';
import { Proto } from '../../../proto/Proto';
import { QF_Window } from '../../../ui/framework/QF_Window';
import { ComSlot } from '../../../ui/widgets/ComSlot';
import { formationAt } from '../../../ui/widgets/teamLook';
import { CampData } from '../../troops/CampData';
import { CampLogic } from '../../troops/CampLogic';
import { HeroData } from '../../heroes/HeroData';
import { HeroLogic } from '../../heroes/HeroLogic';
import { phantomFigure } from '../../wornCards';
import {
  attributeLines,
  type Card,
  cardAt,
  entryOf,
  HERO_SKIN,
  nameByUid,
  nameSkin,
  showAttributes,
  skillText,
  skinOf,
  sortedFor,
  canWear,
  TROOP_SKIN,
  type Wearer,
  wearerByUid,
  cardsWornBy,
} from './cards';
import type { HeroPhantomPopupParam } from './phantomRecords';
import { MessageBoxKind } from '../../../core/MessageBoxKind';

const { API } = Proto;

const WORN_BY_TEXT = 212130;
const SAME_SKIN_TEXT = 212131;
const TAKE_TEXT = 212132;
const EXCHANGE_TEXT = 212133;
const ALL_JOBS = 6;
const NO_JOB = 0;
const JOBS = [1, 2, 3, 4, 5];
const HERO_SCALE = 1.2;

/**
 * Whether the wearer can use the chosen card, and who wears it now. The values are also the page numbers of the UI
 * controller "c_state".
 */
enum State {
  free,
  here,
  elsewhere,
  unfit,
  otherPlace,
}

/** Chooses the phantom card for one slot of a hero or a troop type. */
export class HeroPhantomPopup extends QF_Window<'Hero3/win_phantom_list'> {
  private wearer!: Wearer;
  private place = 1;
  private job = ALL_JOBS;
  /** The listed cards. The first row of the list means "no card", so the card at index 0 is in the second row. */
  private cards: Card[] = [];
  private chosenUid = 0;
  private shownPair = '';

  constructor() {
    super('Hero3/win_phantom_list');
    const { view } = this;
    view.getChild('btn_help').onClick(this, () => explain(Text.PHANTOM_HELP, view.getChild('btn_help')));
    view.getChild('btn_joball').onClick(this, this.showJob, [ALL_JOBS]);
    view.getChild('btn_job0').onClick(this, this.showJob, [NO_JOB]);
    for (const job of JOBS) {
      const tab = view.getChild(`btn_job${job}` as 'btn_job1');
      tab.title = HeroData.getJobName(job);
      tab.onClick(this, this.showJob, [job]);
    }
    view.getChild('btn_on').onClick(this, this.wear);
    view.getChild('btn_removing').onClick(this, () => this.state === State.here && this.send(0));
    const list = view.getChild('list_item');
    list.setRenderer(this, this.drawCard);
    list.on('clickitem', this, () => this.choose(list.selectedIndex));
  }

  override onDisplay(record: HeroPhantomPopupParam): boolean {
    const wearer = wearerByUid(record.type, record.uid);
    if (!wearer) return false;
    super.onDisplay(record);
    const { view } = this;
    view.getChild('lod_team_bg').url = ResConfig.getBg('ground_back');
    view.getChild('btn_job0').visible = record.type === 'hero';
    this.wearer = wearer;
    this.place = record.posId;
    this.shownPair = '';
    const card = record.cardInfo;
    this.chosenUid = card ? num(card.phantomBodyUid) : 0;
    for (const code of [
      API.ProtoHero_OpenHeroPhantomBodyInfoTrenchReq,
      API.ProtoBarracks_OpenArmyPhantomBodyInfoTrenchReq,
    ])
      GameEventManager.onMsg(code, this, this.update);
    for (const code of [API.ProtoHero_CanHeroPhantomBodyReq, API.ProtoBarracks_CanArmyPhantomBodyReq])
      GameEventManager.onMsg(code, this, this.eventPhantomBody, []);
    // Opens the tab of the worn card, else that of the wearer's job. If that tab is empty, all cards are shown: cards
    // of other jobs may suit the wearer as well.
    const job = card ? jobOf(card) : this.cardsOf(wearer.job).length ? wearer.job : ALL_JOBS;
    view.setPage('c_job', job);
    this.showJob(job);
    return true;
  }

  protected override belongingsChanged(): void {
    this.draw();
  }

  private eventPhantomBody(wears: number): void {
    if (!wears) this.chosenUid = 0;
    this.update();
  }

  private showJob(job: number): void {
    this.job = job;
    this.update();
  }

  private cardsOf(job: number): Card[] {
    const kind = this.wearer.side === 'hero' ? HERO_SKIN : TROOP_SKIN;
    return CharData.getPhantomCardsByJob(job === ALL_JOBS ? -1 : job, kind);
  }

  private update(): void {
    const list = this.view.getChild('list_item');
    this.draw();
    list.scrollToView(list.selectedIndex);
  }

  private draw(): void {
    const { side, uid } = this.wearer;
    this.wearer = wearerByUid(side, uid) ?? this.wearer;
    this.cards = sortedFor(this.wearer, this.cardsOf(this.job));
    const list = this.view.getChild('list_item');
    list.numItems = this.cards.length + 1;
    const index = this.cards.findIndex((card) => num(card.phantomBodyUid) === this.chosenUid) + 1;
    list.selectedIndex = index;
    this.choose(index);
  }

  private drawCard(index: number, row: UiOf<'Hero3/phantom_cell'>): void {
    const card = this.cards[index - 1];
    const slot = row.getChild('com_slot');
    row.setPage('c_tab', card ? 0 : 6);
    row.setPage('c_use', !card ? 3 : !canWear(card, this.wearer) ? 2 : Number(card.bindTrenchNum) > 0 ? 1 : 0);
    if (card) ComSlot.setComSlot(slot, entryOf(card), false).setOnClick(false);
    else ComSlot.clear(slot);
  }

  private get chosen(): Card | undefined {
    return this.cards.find((card) => num(card.phantomBodyUid) === this.chosenUid);
  }

  private choose(index: number): void {
    const card = this.cards[index - 1];
    this.chosenUid = card ? num(card.phantomBodyUid) : 0;
    this.refreshAni(card);
    const { view } = this;
    view.setPage('c_num', card ? 0 : 1);
    const skin = card && skinOf(card);
    this.showSkill(skin?.skill ?? '');
    showAttributes(view.getChild('list_prop'), attributeLines([skin?.prop]));
    if (!card || !skin) return;
    nameSkin(view.getChild('text_Name'), skin);
    ComFunConfig.getzZICON(view.getChild('lod_quality'), skin.quality - 1);
    view.getChild('text_limited').text = skin.desc;
    const owner = num(card.bindUid);
    view.getChild('text_on').text = owner
      ? TemplateReader.getLanguageById(WORN_BY_TEXT, nameByUid(this.wearer.side, owner))
      : '';
    view.setPage('c_state', this.state);
  }

  private showSkill(skill: string): void {
    const { view } = this;
    const id = Number(skill.split(':')[1]);
    const hasSkill = !!id && !!TemplateReader.getTemplateById(TemplateReader.SKILL, id);
    view.setPage('c_skill', hasSkill ? 0 : 1);
    const { name, desc } = hasSkill ? skillText(`1:${id}`) : { name: '', desc: '' };
    view.getChild('com_skill_des').title = desc;
    view.getChild('text_skill_Name').text = name;
    if (!hasSkill) return;
    const slot = view.getChild('btn_main_skill');
    ComSlot.setComSlot(slot, `${ComSlot.SKILL}:${id}:0`, false);
    slot.setPage('c_lv', 1);
  }

  private get state(): State {
    const card = this.chosen;
    if (!card || !canWear(card, this.wearer)) return State.unfit;
    const owner = num(card.bindUid);
    if (!owner) return State.free;
    if (owner !== this.wearer.uid) return State.elsewhere;
    return Number(card.bindTrenchNum) === this.place ? State.here : State.otherPlace;
  }

  /**
   * Shows how the chosen card changes the wearer's appearance. A hero is shown with his troops, troops with the hero
   * who leads them.
   */
  private refreshAni(card: Card | undefined): void {
    const { side, id } = this.wearer;
    const [hero, troops] = TemplateReader.getGameConfig(Setting.DEFAULT_FIGURES).split(':').map(Number);
    let pair = [0, 0];
    if (card) {
      const look = phantomFigure(card);
      pair =
        side === 'hero'
          ? [look, HeroData.getHeroById(id)?.itArmy ?? 0]
          : [CampData.inst.getCamp(id)?.ithero ?? 0, look];
    }
    const heroId = pair[0] || hero;
    const armyId = pair[1] || troops;
    if (this.shownPair === `${heroId}:${armyId}`) return;
    this.shownPair = `${heroId}:${armyId}`;
    const place = this.view.getChild('lod_show').node;
    formationAt(place).refresh(heroId, armyId, BattleConfig.DIR_BOTTOM_LEFT, 70, 50, HERO_SCALE);
  }

  private wear(): void {
    const card = this.chosen;
    const { wearer, state } = this;
    if (!card || state === State.here || state === State.unfit) return;
    const owner = num(card.bindUid);
    if (owner === wearer.uid) this.send(1);
    else if (owner) {
      const holder = nameByUid(wearer.side, owner);
      this.ask(
        cardAt(wearer, this.place)
          ? TemplateReader.getLanguageById(EXCHANGE_TEXT, holder)
          : TemplateReader.getLanguageById(TAKE_TEXT, [holder, nameByUid(wearer.side, wearer.uid)]),
      );
    } else if (cardsWornBy(wearer).some((other) => num(other.heroSkinId) === num(card.heroSkinId)))
      this.ask(TemplateReader.getLanguageById(SAME_SKIN_TEXT));
    else this.send(1);
  }

  private ask(content: string): void {
    openPanel(PanelManageIdx.COMMON_MESSAGEBOX, {
      state: MessageBoxKind.QUESTION,
      content,
      okHandler: Callback.of(this, this.send, [1, this.chosenUid]),
    });
  }

  private send(wears: number, card = this.chosenUid): void {
    const { side, uid } = this.wearer;
    if (side === 'hero') HeroLogic.sendCanHeroPhantomBodyReq(uid, this.place, card, wears);
    else CampLogic.sendCanArmyPhantomBodyReq(uid, this.place, card, wears);
  }
}

/** The job tab on which a card is listed. */
function jobOf(card: Card): number {
  const [kind, id] = (skinOf(card)?.mod ?? '').split(':').map(Number);
  const owner =
    kind === HERO_SKIN
      ? TemplateReader.getTemplateById(TemplateReader.HERO, id)
      : kind === TROOP_SKIN
        ? TemplateReader.getTemplateById(TemplateReader.ARMY, id)
        : undefined;
  return owner?.job ?? NO_JOB;
}
