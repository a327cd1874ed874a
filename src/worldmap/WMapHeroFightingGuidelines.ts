import { ComFunConfig } from '../core/ComFunConfig';
import { ManageBasis } from '../core/ManageBasis';
import { openPanel } from '../core/openPanel';
import { PanelManageIdx } from '../core/PanelManageIdx';
import { SoundType } from '../core/SoundType';
import { splitList } from '../core/splitList';
import { TemplateReader } from '../core/TemplateReader';
import { stage } from '../engine/Stage';
import { CharData } from '../player/CharData';
import { QF_SoundManager } from '../ui/framework/QF_SoundManager';
import { QF_Window } from '../ui/framework/QF_Window';
import type { WMapHeroFightingGuidelinesData } from './WMapHeroFightingGuidelinesData';
import { WorldMap } from './WorldMap';

/**
 * A voice line that began less than this many seconds ago stops when the window closes. Older voice lines play to their
 * end.
 */
const JUST_BEGUN_SECONDS = 0.1;

/** Window in which the hero of a city speaks to the player and invites him. */
export class WMapHeroFightingGuidelines extends QF_Window<'WolrdMap/WMapHeroFightingGuidelines'> {
  private city = 0;
  private voiceLine: { sound: string; since: number } | null = null;

  constructor() {
    super('WolrdMap/WMapHeroFightingGuidelines', { autoCenter: false });
    this.view.setPivot(0.5, 1, true);
    this.setMaskClick(false);
    this.view.getChild('btn_NextStep').onClick(this, this.visit);
    this.view.getChild('btn_Back').onClick(this, this.closeInterface);
    this.resize();
  }

  override resize(): void {
    super.resize();
    this.view?.setXY(stage.width / 2, stage.height);
  }

  override onDisplay(record: WMapHeroFightingGuidelinesData | null = null): boolean {
    this.city = record?.city ?? 0;
    const hero = TemplateReader.getTemplateById(
      TemplateReader.HERO,
      TemplateReader.getTemplateById(TemplateReader.CITY, this.city)?.heroId ?? 0,
    );
    if (!hero) {
      WorldMap.inst?.UpMoveToCity();
      return false;
    }
    super.onDisplay(record);
    const { view } = this;
    view.getTransition('ani_onshow').play();
    ComFunConfig.createHeroSpineAni(view.getChild('load_Hero'), null, hero.id);
    view.getChild('text_HeroName').text = hero.name;
    if (!ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.PLAYER_UPLEVEL, true))
      this.speak(hero.fight ?? '', hero.audio ?? '');
    return true;
  }

  private speak(texts: string, sounds: string): void {
    const lines = splitList(texts);
    const choice = ComFunConfig.randRange(0, lines.length - 1);
    this.view.getChild('text_ShowPrompt').text = lines[choice] ? TemplateReader.getLanguageById(lines[choice]) : '';
    const sound = sounds.split(',')[choice];
    if (!Number(sound)) return;
    QF_SoundManager.playSound(SoundType.HERO, sound);
    this.voiceLine = { sound, since: CharData.time };
  }

  private visit(): void {
    openPanel(PanelManageIdx.MAP_HEROFIGHTING, { cityId: this.city });
    this.closeInterface();
  }

  override onHide(): void {
    super.onHide();
    if (!this.voiceLine || CharData.time - this.voiceLine.since >= JUST_BEGUN_SECONDS) return;
    QF_SoundManager.stopSound(SoundType.HERO, this.voiceLine.sound);
    this.voiceLine = null;
  }
}
