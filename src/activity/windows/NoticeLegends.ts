import { ComFunConfig } from '../../core/ComFunConfig';
import { DAY } from '../../core/day';
import { ManageBasis } from '../../core/ManageBasis';
import { openPanel } from '../../core/openPanel';
import { PanelManageIdx } from '../../core/PanelManageIdx';
import { SceneType } from '../../core/SceneType';
import { TemplateReader } from '../../core/TemplateReader';
import type { TextId } from '../../core/texts';
import { TimeUtil } from '../../core/TimeUtil';
import { Callback } from '../../engine/Callback';
import type { UiOf } from '../../engine/ui/UiComponent';
import { type GodHero, GodHeroLogic } from '../../events/GodHeroLogic';
import { Legends } from '../../events/godHeroRules';
import { showCell } from '../../fieldmap/showCell';
import { CharData } from '../../player/CharData';

const [ABOUT, ABOUT_BOX, UNKNOWN, NOWHERE] = [110231, 1106128, 1106052, 1106050] as const;
const [BOXES_COME, BOXES_GO] = [1106041, 1106043] as const;
/** Lines while nobody is known. */
const SHOWN = 5;

type Line = UiOf<'ActivityOpen/legend_row'>;

enum State {
  UNKNOWN,
  THERE,
  BEATEN,
}

/** Heroes of legend and boxes on the wide land, as notices tell of them. */
export class NoticeLegends {
  constructor(
    private readonly view: UiOf<'ActivityOpen/com_openning'>,
    private readonly close: () => void,
  ) {
    view.getChild('btn_rank').onClick(this, () => GodHeroLogic.sendGodHeroRankReq(Legends.WEEKLY));
  }

  refrehsGodHero(): void {
    const heroes = GodHeroLogic.GodHeroDailyInfos;
    const list = this.view.getChild('lst_hero');
    list.itemRenderer = (index: number, line: Line) => this.heroPosition(line, heroes[index]);
    list.numItems = heroes.length || SHOWN;
    const [, , element] = GodHeroLogic.getNxtTime(Legends.WEEKLY, 0).split(':');
    this.setHeroLoad(element);
  }

  private heroPosition(line: Line, hero: GodHero | undefined): void {
    line.setPage('c_state', hero ? (hero.godHeroState ? State.THERE : State.BEATEN) : State.UNKNOWN);
    line.getChild('title').text = hero
      ? TemplateReader.getLanguageById2(
          ABOUT,
          hero.godHeroName,
          `${Math.floor(hero.godHeroState) / 100}%`,
          distanceOf(hero),
        )
      : TemplateReader.getLanguageById(UNKNOWN);
    line.getChild('text_time').text = hero ? '' : TemplateReader.getLanguageById(NOWHERE);
    this.leadTo(line, hero);
  }

  /** The hero who leads the present wave. */
  private setHeroLoad(element: string | undefined): void {
    const leader = TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, element ?? 0)?.leader;
    const picture = this.view.getChild('gp_picture');
    const hero = leader ? TemplateReader.getTemplateById(TemplateReader.HERO, leader) : undefined;
    for (const name of ['lod_hero', 'text_name', 'log_quality'] as const) picture.getChild(name).visible = !!hero;
    if (!hero) return;
    ComFunConfig.createHeroSpineAni(picture.getChild('lod_hero'), null, hero.id);
    picture.getChild('text_name').text = hero.name;
    ComFunConfig.getzZICON(picture.getChild('log_quality'), hero.potential);
    const click = picture.getChild('img_click');
    click.offAll(this);
    click.onClick(this, () => openPanel(PanelManageIdx.HERO_CAMP_UI, { selectID: hero.id }));
  }

  refrehsGodBox(): void {
    const boxes = GodHeroLogic.GodBox;
    const list = this.view.getChild('lst_item_godbox');
    list.itemRenderer = (index: number, line: Line) => this.onRenderBox(line, boxes[index]);
    list.numItems = boxes.length;
  }

  private onRenderBox(line: Line, box: GodHero): void {
    const { elementId, godHeroName, godHeroTime, receivePlayerUids: openers } = box;
    const limit = Number(TemplateReader.getTemplateById(TemplateReader.HLMAPELEMENT, elementId)?.data.split(':')[2]);
    const came = Math.ceil(Number(godHeroTime) / 1000);
    const isOpened = openers.some((uid) => Number(uid) === CharData.playerUid);
    line.setPage(
      'c_state',
      CharData.time >= came && TimeUtil.isSameDay(came, CharData.time) ? State.THERE : State.UNKNOWN,
    );
    line.setPage('c_get', isOpened ? 1 : openers.length >= limit ? 2 : 0);
    line.getChild('title').text = TemplateReader.getLanguageById2(
      ABOUT_BOX,
      godHeroName,
      `(${openers.length}/${limit})`,
      distanceOf(box),
    );
    line.getChild('text_time').text = '';
    this.leadTo(line, box);
  }

  private leadTo(line: Line, target: GodHero | undefined): void {
    const button = line.getChild('btn_jump');
    button.offAll(this);
    if (!target) return;
    const [x, y] = target.godHeroCoordinateStr.split('_').map(Number);
    button.onClick(this, () => {
      this.close();
      ManageBasis.SceneManage.changeScene(
        SceneType.RMAP,
        false,
        Callback.of(null, () => showCell(x, y)),
      );
    });
  }

  /** Until the next wave or the end; false once the week's hunt is over. */
  countHeroes(): boolean {
    const [time, text] = GodHeroLogic.getNxtTime(Legends.WEEKLY, 0).split(':').map(Number);
    const left = time - CharData.time;
    if (left < 0) return false;
    this.view.getChild('text_time3').text = TemplateReader.getLanguageById2(
      text as TextId,
      ComFunConfig.frameTime(left),
    );
    return true;
  }

  countBoxes(): string {
    const midnight = TimeUtil.getMidNightTime(CharData.time, 1);
    const [first] = TemplateReader.getTemplateByTextField(TemplateReader.GODHERO, 'type', Legends.BOXES);
    const comesToday = midnight - DAY + Number(first?.time ?? 0);
    const next = comesToday > CharData.time ? comesToday : comesToday + DAY;
    const isThere = GodHeroLogic.GodBox.length > 0;
    return TemplateReader.getLanguageById2(
      isThere ? BOXES_GO : BOXES_COME,
      ComFunConfig.frameTime((isThere ? midnight : next) - CharData.time),
    );
  }
}

const distanceOf = (target: GodHero): string => ComFunConfig.frameValueKM(GodHeroLogic.farFromHome(target) ?? 0);
