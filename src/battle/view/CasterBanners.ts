import { ComFunConfig } from '../../core/ComFunConfig';
import { ResConfig } from '../../core/ResConfig';
import { SoundType } from '../../core/SoundType';
import { Callback } from '../../engine/Callback';
import { Tween } from '../../engine/Tween';
import type { UiOf } from '../../engine/ui/UiComponent';
import type { UiMovieClip } from '../../engine/ui/UiMovieClip';
import { UiPackage } from '../../engine/ui/UiPackage';
import { QF_SoundManager } from '../../ui/framework/QF_SoundManager';
import { BattleConfig } from '../sim/BattleConfig';
import type { BattleSkillData } from '../sim/BattleSkillData';
import type { BattleUnitData } from '../sim/BattleUnitData';
import { BattleViewConfig } from './BattleViewConfig';
import { isOnLeft } from './sides';

type Banner = UiOf<'Battle/Com_NextHero'>;

const BANNER_TOP = 133;

/** Page numbers of the UI controller "c2" of a banner's picture. */
enum BannerPicture {
  HERO,
  MOUNT,
  WEAPON,
}

/**
 * Banners at both edges of the screen with the names of skills and the pictures of their casters. Each new banner takes
 * the first free place (`slot`) on its side.
 */
export class CasterBanners {
  /** The banners that are shown. A place is null when its banner has disappeared. */
  private readonly bannersBySide: [left: (Banner | null)[], right: (Banner | null)[]] = [[], []];
  /** Unused banners. */
  private readonly skillPlayPool: Banner[] = [];
  /** The effect over the portrait of each side's mount. */
  private readonly skillMc: [UiMovieClip | null, UiMovieClip | null] = [null, null];

  constructor(private readonly view: UiOf<'Battle/BattleUI'>) {}

  /** Shows a banner with the caster and the name of his skill, on his side and below the banners that are there. */
  playSkillName(unit: BattleUnitData, skill: BattleSkillData, isAtt: boolean): void {
    const isLeft = isOnLeft(isAtt);
    const side = isLeft ? 0 : 1;
    const isMount = unit.type === BattleConfig.UNIT_TYPE_MOUNT;
    if (isMount) this.playMountSkillMc(side);
    const banner = this.skillPlayPool.pop() ?? this.newBanner();
    banner.visible = true;
    // The banner takes the first free place on this side, counted from the top.
    const slots = this.bannersBySide[side];
    const freeSlot = slots.indexOf(null);
    const slot = freeSlot < 0 ? slots.length : freeSlot;
    slots[slot] = banner;

    banner.setPage('side', side);
    // The banner's transition makes its contents appear.
    banner.getChild('gp_next').alpha = 0;
    const name = banner.getChild('n2');
    name.text = skill.name;
    name.align = isLeft ? 'left' : 'right';
    this.showBannerPicture(banner, unit, skill);
    // The voice of the caster.
    if (Number(skill.audio)) QF_SoundManager.playSoundAudio(SoundType.HERO, skill.audio as number);
    banner.setXY(isLeft ? 0 : this.view.width - banner.width, slot * banner.height + BANNER_TOP);
    banner.getTransition('ani_skillname').play(Callback.of(this, this.bannerEnd, [side, slot, banner]));
  }

  private newBanner(): Banner {
    const banner = UiPackage.createComponent('Battle/Com_NextHero')!;
    banner.touchable = false;
    this.view.addChild(banner);
    return banner;
  }

  /** Shows the picture of the mount, the weapon or the hero that casts a skill. */
  private showBannerPicture(banner: Banner, unit: BattleUnitData, skill: BattleSkillData): void {
    const picture = banner.getChild('n6');
    const isMount = unit.type === BattleConfig.UNIT_TYPE_MOUNT;
    const isWeapon = unit.type === BattleConfig.UNIT_TYPE_WEAPON;
    const isHero = !isMount && !isWeapon;
    banner.setPage('movshow', !isHero);
    banner.getChild(isHero ? 'mov_hero' : 'mov_common').playOnce();
    if (isMount) {
      picture.setPage('c2', BannerPicture.MOUNT);
      picture.getChild('load_common').url = ResConfig.getIconHorseHeadUrl(unit.defId, 'bt');
    } else if (isWeapon) {
      picture.setPage('c2', BannerPicture.WEAPON);
      picture.getChild('load_common').url = weaponPictureOf(skill);
    } else {
      picture.setPage('c2', BannerPicture.HERO);
      picture.getChild('n2').url = ResConfig.getHeroHalfUrl(unit.defId);
    }
  }

  private bannerEnd(side: 0 | 1, slot: number, banner: Banner): void {
    if (this.bannersBySide[side][slot] !== banner) return;
    this.bannersBySide[side][slot] = null;
    this.recycleBanner(banner);
  }

  private recycleBanner(banner: Banner): void {
    banner.getTransition('ani_skillname').stop(false, false);
    Tween.clearAll(banner);
    banner.visible = false;
    this.skillPlayPool.push(banner);
  }

  cleanSkillName(): void {
    for (const slots of this.bannersBySide) {
      for (const banner of slots) if (banner) this.recycleBanner(banner);
      slots.length = 0;
    }
  }

  /** Plays an effect over the portrait of the mount that casts its skill. Each side keeps its own animation. */
  private playMountSkillMc(side: 0 | 1): void {
    const head = this.view.getChild(side ? 'head_riderEnemy' : 'head_rider');
    let movie = this.skillMc[side];
    if (!movie) {
      movie = UiPackage.create('UIAni', 'ani_horse') as UiMovieClip | null;
      if (!movie) return;
      movie.setPivot(0.5, 0.5, true);
      movie.setXY(52, 65);
      head.addChild(movie);
      this.skillMc[side] = movie;
    }
    movie.playOnce();
  }
}

/** The picture of the weapon that has this skill. The fourth digit of the skill's id says which weapon it is. */
function weaponPictureOf({ id }: BattleSkillData): string {
  const weapon = BattleViewConfig.GodWeaponSkillKeyMap[ComFunConfig.getNumByPos(id, 4)];
  return weapon ? ResConfig.getTempleUrl(weapon, 'a') : '';
}
