/** The zones of the timeline where a dropped or dragged clip asks for a new track. */

const ZONES = ['top', 'middle', 'bottom'] as const;
export type Zone = (typeof ZONES)[number];

export function isZone(name: string | undefined): name is Zone {
  return ZONES.some((zone) => zone === name);
}

/** At which end of its kind's tracks the new one goes; null when the zone takes no clips of that kind. */
export function zoneTrack(zone: Zone, audio: boolean): 'top' | 'bottom' | null {
  if (zone === 'middle') return audio ? 'top' : 'bottom';
  return zone === 'top' && audio ? null : zone;
}
