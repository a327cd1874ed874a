import { Sprite } from 'pixi.js';
import { clamp } from '../engine/clamp';
import { textures } from '../engine/Textures';
import { GameDataConfig } from './GameDataConfig';
import { SysGameConfig } from './SysGameConfig';
import { TemplateReader } from './TemplateReader';

type Id = number | string;
/** State of a city that its picture shows: who owns the city, or how badly it is damaged. */
type CityLook = 'own' | 'enemy' | 'neutral' | 'burning' | 'ruins';

/** Animations of a unit, by the numbers that battles use for them. */
const BEHAVIORS = ['stand', 'run', 'attack', 'hit', 'die', 'win', 'walk'];
/** Buildings whose picture is a file of its own. The other pictures are in the UI package of the city's skin. */
const BUILDINGS_WITH_OWN_FILE: readonly number[] = [
  GameDataConfig.BUILD_ID_DA_DIAN,
  GameDataConfig.BUILD_ID_YANWU,
  GameDataConfig.BUILD_ID_ACTIVITY,
  GameDataConfig.BUILD_ID_TEMPLE,
  GameDataConfig.BUILD_ID_CRAFTSMEN_SHOP,
  GameDataConfig.BUILD_ID_MARKET_SHOP,
  GameDataConfig.BUILD_ID_BATTLE,
];

/** The quality of heroes that players see as "A". */
const QUALITY_A = 3;
/** `funid` of troop fragments with a picture of their own. */
const HAS_OWN_PICTURE = 4;
/** The background picture of a place in the city, for example 'throne' for the throne hall. */
const placeUrl = (name: string) => `res/bg/place/${name}.webp`;
const eventUrl = (name: string) => `res/bg/Events/${name}.jpg`;

/**
 * Paths of pictures, animations and UI packages. Small pictures are in res/Icon, large ones in res/Pic, backgrounds in
 * res/bg.
 */
export class ResConfig {
  /** Version of the files that this client runs with. */
  static CURR_VERSION = 0;

  static readonly ANI_HERO = 'hero';
  static readonly ANI_ARMY = 'army';
  /** Folder with the animations of heroes and troops in the enemy's colours. */
  static readonly ANI_ENEMY = 'enemy';
  static readonly ANI_HORSE = 'horse';

  static readonly ACTIVITY_BG = 'res/bg/ActivityBg/';
  static readonly ARROW_BG = eventUrl('archery');
  static readonly BAGUI_BG = placeUrl('treasury');
  static readonly EVE_DEMON_ARMY = eventUrl('demons');
  static readonly EVE_FOOD_BG = eventUrl('feast');
  static readonly FUN_OPEN_REWARDS_BG = placeUrl('courtyard');
  static readonly GOD_OF_WAR_BG = placeUrl('arena');
  static readonly GOD_OF_WAR_MATCH_BG = placeUrl('arena');
  static readonly LEGION_LIST_BG = placeUrl('throne');
  static readonly NAMING_BG = placeUrl('throne');
  static readonly PICTRUE_BG = placeUrl('library');
  static readonly PICTRUE_BG2 = placeUrl('library');
  static readonly RMAP_BOSS_BG = eventUrl('beast');
  static readonly SHENDIAN_BG = placeUrl('armoury');
  static readonly SPORTSINFOBG = placeUrl('arena');
  static readonly WORLD_BOSS_BG = eventUrl('boss');
  static readonly ITEM_ICON_URL = 'res/Icon/Item/';
  static readonly EQUIP_ICON_URL = 'res/Icon/Equip/';
  static readonly SKILL_ICON_URL = 'res/Icon/Skill/';
  static readonly SVIP_URL = 'res/Pic/Svip/';
  static readonly UI_ARENAGRADE = 'res/Icon/Arena/grade_';
  static readonly UI_CAMPTALENT = 'res/Icon/CampTalent/';
  static readonly UI_HEROTRANSFER = 'res/Icon/HeroTransfer/';
  static readonly UI_ICON_NEW = 'res/Icon/New/';
  static readonly UI_ROOT = 'res/';
  static readonly UI_UI = 'ui://';
  static readonly UI_FGPackage = 'res/fg/';

  // Paths of animations

  /**
   * The path of a unit's animation in one direction. Directions 5 to 7 use the pictures of 3 to 1, which the caller
   * mirrors.
   */
  static getAniUrl(id: Id, behavior: Id, direction: number, kind: string = ResConfig.ANI_HERO): string {
    const name = typeof behavior === 'number' ? BEHAVIORS[behavior] : behavior;
    return `res/atlas/${kind}/${id}/figure.atlas#${name}_${direction > 4 ? 8 - direction : direction}`;
  }

  static getEffectUrl(name: Id): string {
    return `res/atlas/effect/${name}.atlas`;
  }

  static getArtifactUrl(index: Id): string {
    return `res/atlas/artifact/${index}.atlas`;
  }

  static getHeroFrameTitleAtlas(id: Id): string {
    return `res/atlas/title/${id}.atlas`;
  }

  static getHeroSpineAni(id: Id): string {
    return `res/spine/hero/${id}.sk`;
  }

  static getHeroSpinePng(id: Id): string {
    return `res/spine/hero/${id}.webp`;
  }

  static getSpineAni(name: Id): string {
    return `res/spine/${name}.sk`;
  }

  static getHorseSkUrl(id: Id): string {
    return `res/spine/horse/${id}.sk`;
  }

  // Pictures whose path follows a special rule

  /**
   * The picture of an item. Fragments and talent stones show their hero or troop. Equipment and its materials have a
   * folder of their own, in which similar items share a picture.
   */
  static getUItemIconUrl(id: Id): string {
    if (!Number(id)) return '';
    const row = TemplateReader.getTemplateById(TemplateReader.ITEM, id);
    const ownPicture = `${ResConfig.ITEM_ICON_URL}${id}.png`;
    if (!row) return ownPicture;
    switch (row.type) {
      case GameDataConfig.ITEM_TYPE_HERO_FRAGMENT: {
        const [hero] = row.data.split(':');
        return ResConfig.getHeroHeadUrl(hero);
      }
      case GameDataConfig.HERO_TALENT_STO:
        // The item 141001 belongs to the hero 1001.
        return ResConfig.getHeroHeadUrl(Number(id) - GameDataConfig.HERO_TALENT_STONE);
      case GameDataConfig.ITEM_TYPE_ARMY_FRAGMENT:
        return row.funid === HAS_OWN_PICTURE ? ownPicture : ResConfig.getArmyHeadUrl(row.data);
      case GameDataConfig.ITEM_TYPE_EQUIP:
        // The item 410011 has the picture "011".
        return `${ResConfig.EQUIP_ICON_URL}${String(id).slice(-3)}.png`;
      case GameDataConfig.ITEM_TYPE_EQUIP_MATERIAL:
        // The items 500010 to 500019 have the picture "50001".
        return `${ResConfig.EQUIP_ICON_URL}${String(id).slice(0, 5)}.png`;
      default:
        return (row.icon ?? '').split(',')[0] || ownPicture;
    }
  }

  static getBuildModelUrl(skin: Id, building: Id): string {
    return BUILDINGS_WITH_OWN_FILE.includes(Number(building))
      ? `res/bg/Build/skin_${skin}/model_${building}.png`
      : `ui://BuildSkin${skin}/model_${building}`;
  }

  static getJobIconById(heroId: Id): string {
    return ResConfig.getHeroJob(TemplateReader.getTemplateById(TemplateReader.HERO, heroId)?.job ?? 0);
  }

  static getCityIconByID(cityId: Id, look?: CityLook): string {
    const city = TemplateReader.getTemplateById(TemplateReader.CITY, cityId);
    return ResConfig.getCityIcon(city?.cid ?? 1, city?.cityType ?? 1, look);
  }

  static getSceneJumpInfoImage(file: string): string {
    return `res/bg/SceneSwitch/${file}`;
  }

  /** Returns the path of a picture in the activity folder. `file` is the file name. */
  static getActivityOpenBg2(file: string): string {
    return ResConfig.ACTIVITY_BG + file;
  }

  static getWorldWar(war: Id, fighting: boolean | number): string {
    return `res/Icon/City/war_${war}_${fighting ? 1 : 0}.png`;
  }

  static getBlueVipIcon(level: Id, strong: boolean | number = false): string {
    return `res/Icon/Vip/${strong ? 'super_' : ''}${level}.png`;
  }

  static getBlueVipYearIcon(strong: boolean | number = false): string {
    return `res/Icon/Vip/${strong ? 'super_' : ''}year.png`;
  }

  /** Creates a sprite with the picture of a ground tile. */
  static getResouMapSpaceTe(name: Id): Sprite {
    const url = ResConfig.getResouMapSpace(name);
    return new Sprite({ texture: textures.get(url) ?? undefined, label: url });
  }

  /** The text colour of a quality. */
  static getTxtQulityColor(quality: Id): string {
    return SysGameConfig.HERO_RANK_COLOR[Number(quality)] ?? SysGameConfig.HERO_RANK_COLOR[0];
  }

  // Paths of pictures by id or name

  static getActionGiftIcon(id: Id): string {
    return `res/Icon/Activity/gift_${id}.png`;
  }

  static getActionSignLimitedTime(heroId: Id, kind: Id): string {
    return `res/Pic/Activity/sign_${heroId}_${kind}.png`;
  }

  static getActivityBg(): string {
    return placeUrl('market');
  }

  static getActivityOpenBg(id: Id): string {
    return `res/bg/ActivityBg/${id}.png`;
  }

  static getActivityRankIcon(id: Id): string {
    return `res/Icon/Activity/rank_${id}.png`;
  }

  static getActivityRecruitIcon(id: Id): string {
    return `res/Pic/Activity/recruit_${id}.png`;
  }

  static getActivityRecruitRIcon(id: Id): string {
    return `res/Pic/Activity/recruitr_${id}.png`;
  }

  static getActivityRecruitTIcon(id: Id): string {
    return `res/Pic/Activity/recruitt_${id}.png`;
  }

  static getArmyAllBodyUrl(id: Id): string {
    return `res/Pic/Army/all_${id}.png`;
  }

  static getArmyBustUrl(id: Id): string {
    return `res/Pic/Army/bust_${id}.png`;
  }

  static getArmyHeadUrl(id: Id): string {
    return `res/Icon/Army/${id}.png`;
  }

  static getArmyPicUrl(id: Id, kind: Id): string {
    return `res/Pic/Army/${id}_${kind}.png`;
  }

  static getArrowBg(): string {
    return placeUrl('courtyard');
  }

  /** `change` is the number of ranks that a player has gained. A negative number means lost ranks. */
  static getArrowbyState(change: Id): string {
    return Number(change) > 0 ? 'ui://Common/icon_up' : 'ui://Common/icon_down';
  }

  static getBg(id: Id): string {
    return `res/bg/bg/${id}.jpg`;
  }

  static getBuildPic(id: Id): string {
    return `res/Icon/Build/${id}.png`;
  }

  static getBuildSkin(id: Id): string {
    return `res/Pic/Build/skin_${id}.png`;
  }

  static getCityIcon(picture: Id, type: Id, look: CityLook = 'enemy'): string {
    return `res/Icon/City/${picture}_${type}_${look}.webp`;
  }

  static getCityWarBG(id: Id): string {
    return `res/bg/CityWar/${id}.jpg`;
  }

  static getCrossAchieveBg(id: Id): string {
    return `res/bg/Cross/${id}.jpg`;
  }

  /** The background of a full-screen window: the picture of a place in the city. */
  static getDialogBg(place = 'throne'): string {
    return placeUrl(place);
  }

  /** The picture of a contest: a place in the city, with the heroes who fight there. */
  static getContestBg(place: string): string {
    return `res/bg/Contests/${place}.webp`;
  }

  static getDynastyBg(): string {
    return placeUrl('throne');
  }

  static getFactionBg(id: Id): string {
    return `res/bg/faction/${id}.png`;
  }

  static getFunctionMissionHead(id: Id): string {
    return `res/Pic/FunctionMission/${id}.png`;
  }

  static getFunctionOpenIcon(id: Id): string {
    return `res/Icon/Function/${id}.png`;
  }

  static getGodOfWaricon(id: Id): string {
    return `ui://Arena/${id}`;
  }

  static getHeroBustBgBottomUrl(id: Id): string {
    return `res/Pic/Hero/bustbottom_${id}.png`;
  }

  static getHeroBustBgUrl(id: Id): string {
    return `res/Pic/Hero/bustbg_${id}.png`;
  }

  static getHeroBustUrl(id: Id): string {
    return `res/Pic/Hero/bust_${id}.png`;
  }

  /** Picture of a hero for the window of the war god. */
  static getWarGodUrl(id: Id): string {
    return `res/Icon/Hero/god_${id}.png`;
  }

  static getHeroCircleHeadUrl(id: Id): string {
    return `res/Icon/Hero/circle_${id}.png`;
  }

  static getHeroFrame(id: Id): string {
    return `res/Icon/HeadFrame/${id}.png`;
  }

  static getHeroFrameTitle(id: Id): string {
    return `res/Icon/HeadFrame/title_${id}.png`;
  }

  static getHeroHalfBgUrl(id: Id): string {
    return `res/Pic/Hero/halfbg_${id}.png`;
  }

  static getHeroHalfUrl(id: Id): string {
    return `res/Pic/Hero/half_${id}.png`;
  }

  /** Light and ornaments that stand behind a hero, richer with each quality. Qualities B and A share the first one. */
  static getHeroHaloUrl(quality: Id): string {
    const ranks = ['A', 'S', 'SS', 'SSS'];
    return `res/Pic/Halo/${ranks[clamp(Number(quality) - QUALITY_A, 0, ranks.length - 1)]}.webp`;
  }

  static getHeroHeadUrl(id: Id): string {
    return `res/Icon/Hero/${id}.png`;
  }

  static getHeroJob(id: Id): string {
    return `res/Icon/Job/${id}.png`;
  }

  static getHeroPicUrl(id: Id, kind: Id): string {
    return `res/Pic/Hero/${id}_${kind}.png`;
  }

  static getHeroShowBg(): string {
    return placeUrl('throne');
  }

  static getHeroSkillUrl(id: Id): string {
    return `res/Icon/Skill/${id}.png`;
  }

  static getHomeBgUrl(skin: Id, part: Id): string {
    return `res/bg/Build/skin_${skin}/home_bg${part}.webp`;
  }

  /**
   * `look` is 1 to 3: the picture becomes larger with the building's level. Building 0 with look 0 is a construction
   * site.
   */
  static getHomeBuildBlackUrl(skin: Id, building: Id, look = 2): string {
    return `res/bg/Build/skin_${skin}/black_${building}_${look}.webp`;
  }

  static getHomeBuildUplelvelUrl(id: Id): string {
    return `res/bg/Build/skin_${id}/uplevel.png`;
  }

  static getHorseImgUrl(id: Id): string {
    return `res/Pic/Horse/${id}.png`;
  }

  static getHourseHeadUrl(id: Id): string {
    return `res/Icon/Horse/${id}.png`;
  }

  static getIconAPosition(id: Id): string {
    return `res/Icon/Position/${id}.png`;
  }

  static getIconHorseHeadUrl(id: Id, style: Id): string {
    return `res/Icon/Horse/${style}_${id}.png`;
  }

  static getIconPrestige(id: Id): string {
    return `res/Icon/Prestige/${id}.png`;
  }

  static getIconTempleWeaponUrl(id: Id): string {
    return `res/Icon/Temple/${id}.png`;
  }

  static getImg(id: Id): string {
    return `res/Img/${id}.png`;
  }

  static getInnHeroHalfBgUrl(id: Id): string {
    return `res/Pic/Inn/halfbg_${id}.png`;
  }

  static getInnHeroIconFrameUrl(id: Id): string {
    return `res/Pic/Inn/frame_${id}.png`;
  }

  static getInstanceBg(id: Id): string {
    return `res/bg/FuBenBG/${id}.jpg`;
  }

  static getLegionAchievementIconUrl(id: Id): string {
    return `res/Icon/Legion/achievement_${id}.png`;
  }

  static getLegionBg(): string {
    return placeUrl('throne');
  }

  static getLegionCityWarIcon(id: Id): string {
    return `res/Icon/Legion/citywar_${id}.png`;
  }

  static getLegionCustomBg(id: Id): string {
    return `res/bg/Legion/${id}.jpg`;
  }

  static getLegionFlag(id: Id): string {
    return `res/Icon/Legion/flag_${id}.png`;
  }

  static getLegionFlagIcon(id: Id): string {
    return `res/Icon/Legion/sign_${id}.png`;
  }

  static getLegionInfoBg(): string {
    return placeUrl('warroom');
  }

  static getLegionInfoMapBg(): string {
    return placeUrl('warroom');
  }

  static getLegionMapBg(id: Id): string {
    return `res/bg/Legion/map_${id}.jpg`;
  }

  /** The castle of a city with roofs in the colour of a flag. `flag` is the id of the flag's background. */
  static getLegionMapCityIcon(type: Id, flag: Id): string {
    return `res/Icon/Legion/city_${type}_${flag}.webp`;
  }

  static getLegionMapFlag(id: Id): string {
    return `res/Icon/Legion/mapflag_${id}.png`;
  }

  static getLegionSkillIcon(id: Id): string {
    return `res/Icon/Legion/skill_${id}.png`;
  }

  static getLegionTaskItemBossBg(): string {
    return 'res/Pic/Legion/boss.png';
  }

  static getLegionTaskItemRaceBg(id: Id): string {
    return `res/Pic/Legion/race_${id}.png`;
  }

  static getMainInterfaceRes(id: Id): string {
    return `res/Icon/Main/${id}.png`;
  }

  static getMilitaryIcon(id: Id): string {
    return `res/Icon/Military/${id}.png`;
  }

  static getNoticeIcon(id: Id): string {
    return `res/Icon/Notice/${id}.png`;
  }

  /** The picture of a temple. */
  static getPantheonCityIcon(id: Id): string {
    return `res/Pic/Pantheon/${id}.webp`;
  }

  /** The emblem of a temple. */
  static getPantheonCityIcon2(id: Id): string {
    return `res/Pic/Pantheon/small_${id}.png`;
  }

  static getPropIcon(id: Id): string {
    return `res/Icon/Prop/${id}.png`;
  }

  static getPubItemBg(id: Id): string {
    return `res/Pic/Pub/item_${id}.png`;
  }

  static getPubShowBg(): string {
    return placeUrl('tavern');
  }

  static getResCityIcon(picture: Id, type: Id): string {
    return ResConfig.getCityIcon(picture, type, 'own');
  }

  static getResouMapSpace(id: Id): string {
    return `res/bg/resouMap/space/${id}.png`;
  }

  static getResouResTe(id: Id): string {
    return `res/bg/resouMap/element/${id}.png`;
  }

  static getResouSpace(id: Id): string {
    return `res/bg/resouMap/ui/${id}.png`;
  }

  static getTacticalIcon(id: Id): string {
    return `res/Icon/Tactical/${id}.png`;
  }

  static getTaskAchievementIconUrl(id: Id): string {
    return `res/Icon/Task/achievement_${id}.png`;
  }

  static getTaskDailyIconUrl(id: Id): string {
    return `res/Icon/Task/daily_${id}.png`;
  }

  static getTechTreeIconUrl(id: Id): string {
    return `res/Icon/Tech/${id}.png`;
  }

  static getTempleUrl(key: Id, kind: Id): string {
    return `res/Pic/Temple/${key}_${kind}.png`;
  }

  static getTriggerGift(id: Id): string {
    return `res/Pic/TriggerGift/${id}.png`;
  }

  static getWindowGrade(id: Id): string {
    return `res/Pic/Window/grade_${id}.png`;
  }

  static getWorldAddIcon(id: Id): string {
    return `res/Icon/Main/worldadd_${id}.png`;
  }

  static getWorldMapBack(id: Id): string {
    return `res/bg/worldMap/${id}.webp`;
  }

  static getXunbaoBgIcon(id: Id): string {
    return `res/Icon/Treasure/${id}.png`;
  }
}
