/*
 * Defines a distinct subclass of `ComPublicData` that inherits everything and adds no members.
 */
import { ComPublicData } from '../core/ComPublicData';

export class GuideMissionDetailParam extends ComPublicData {}
