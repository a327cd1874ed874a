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

  /** Shows the hero of the city. If the city has none, the map moves to the next city of the campaign instead. */
  override onDisplay(record: WMapHeroFightingGuidelinesData | null = null): boolean {
    this.city = record?.city ?? 0;
    const heroId = TemplateReader.getTemplateById(TemplateReader.CITY, this.city)?.heroId ?? 0;
    const hero = TemplateReader.getTemplateById(TemplateReader.HERO, heroId);
    if (!hero) {
      WorldMap.inst?.UpMoveToCity();
      return false;
    }
    super.onDisplay(record);
    const { view } = this;
    view.getTransition('ani_onshow').play();
    ComFunConfig.createHeroSpineAni(view.getChild('load_Hero'), null, hero.id);
    view.getChild('text_HeroName').text = hero.name;
    // While the player's new level is announced, the hero is silent.
    const isLevelAnnounced = ManageBasis.PanelManage.IsPanelShow(PanelManageIdx.PLAYER_UPLEVEL, true);
    if (!isLevelAnnounced) this.speak(hero.fight ?? '', hero.audio ?? '');
    return true;
  }

  /** Lets the hero say one of his lines. `texts` and `sounds` list the ids of their texts and recordings. */
  private speak(texts: string, sounds: string): void {
    const textIds = splitList(texts);
    const choice = ComFunConfig.randRange(0, textIds.length - 1);
    const textId = textIds[choice];
    this.view.getChild('text_ShowPrompt').text = textId ? TemplateReader.getLanguageById(textId) : '';
    const sound = sounds.split(',')[choice];
    const isRecorded = !!Number(sound);
    if (!isRecorded) return;
    QF_SoundManager.playSound(SoundType.HERO, sound);
    this.voiceLine = { sound, since: CharData.time };
  }

  private visit(): void {
    openPanel(PanelManageIdx.MAP_HEROFIGHTING, { cityId: this.city });
    this.closeInterface();
  }

  override onHide(): void {
    super.onHide();
    const { voiceLine } = this;
    const hasJustBegun = voiceLine && CharData.time - voiceLine.since < JUST_BEGUN_SECONDS;
    if (!hasJustBegun) return;
    QF_SoundManager.stopSound(SoundType.HERO, voiceLine.sound);
    this.voiceLine = null;
  }
}
