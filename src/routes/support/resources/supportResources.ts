/** People to talk to and things to read. What they offer stands in the texts. */
import type { texts } from './texts.ts';

/**
 * The two values that split the list; each resource belongs to one of them.
 */
export type ResourceRegion = 'pl' | 'int';

/**
 * The phone number and the hours are optional on their own: the type doesn't tie them together, so
 * a number without hours would compile.
 */
export interface SupportResource {
  /**
   * Taken from the keys of the offers, so a resource without a text for what it offers is a
   * compile error.
   */
  readonly key: keyof typeof texts.offers;
  readonly region: ResourceRegion;
  /** "info" is for reading; behind the others there are people. */
  readonly kind: 'helpline' | 'support' | 'info';
  /** Its own name, the same in every language. */
  readonly name: string;
  /** As it is written. */
  readonly phone?: string;
  /** When somebody answers. */
  readonly hours?: keyof typeof texts.hours;
  /**
   * Has to be absolute, with its scheme, as resourceDomain parses it without a base.
   */
  readonly url: string;
}

/** When a person last checked every number, address and opening time. */
export const RESOURCES_REVIEWED_ON = '2026-10-21';

/**
 * The order within a region is kept by the filter below. A new entry needs its text in both
 * languages under `offers`, and one under `hours` if it names new opening times.
 */
export const SUPPORT_RESOURCES: readonly SupportResource[] = [
  {
    key: 'pl-lambda',
    region: 'pl',
    kind: 'helpline',
    name: 'Telefon Zaufania Lambda Warszawa',
    phone: '22 628 52 22',
    hours: 'lambda',
    url: 'https://lambdawarszawa.org',
  },
  {
    key: 'pl-116123',
    region: 'pl',
    kind: 'helpline',
    name: 'Telefon Zaufania dla Dorosłych',
    phone: '116 123',
    hours: 'always',
    url: 'https://116sos.pl',
  },
  {
    key: 'pl-centrum-wsparcia',
    region: 'pl',
    kind: 'helpline',
    name: 'Centrum Wsparcia, Fundacja ITAKA',
    phone: '800 70 2222',
    hours: 'always',
    url: 'https://centrumwsparcia.pl',
  },
  {
    key: 'pl-116111',
    region: 'pl',
    kind: 'helpline',
    name: 'Telefon Zaufania dla Dzieci i Młodzieży',
    phone: '116 111',
    hours: 'always',
    url: 'https://116111.pl',
  },
  {
    key: 'pl-transfuzja',
    region: 'pl',
    kind: 'support',
    name: 'Fundacja Trans-Fuzja',
    url: 'https://transfuzja.org',
  },
  {
    key: 'pl-tranzycja',
    region: 'pl',
    kind: 'info',
    name: 'tranzycja.pl',
    url: 'https://tranzycja.pl',
  },
  {
    key: 'pl-zaimki',
    region: 'pl',
    kind: 'info',
    name: 'zaimki.pl',
    url: 'https://zaimki.pl',
  },
  {
    key: 'int-translifeline',
    region: 'int',
    kind: 'helpline',
    name: 'Trans Lifeline',
    phone: '(877) 565-8860',
    hours: 'translifeline',
    url: 'https://translifeline.org',
  },
  {
    key: 'int-mindline-trans',
    region: 'int',
    kind: 'helpline',
    name: 'Mindline Trans+',
    phone: '0300 330 5468',
    hours: 'mindline',
    url: 'https://mindlinetrans.org.uk',
  },
  {
    key: 'int-gdb',
    region: 'int',
    kind: 'info',
    name: 'The Gender Dysphoria Bible',
    url: 'https://genderdysphoria.fyi',
  },
  {
    key: 'int-transfemscience',
    region: 'int',
    kind: 'info',
    name: 'Transfeminine Science',
    url: 'https://transfemscience.org',
  },
  {
    key: 'int-wpath-soc8',
    region: 'int',
    kind: 'info',
    name: 'WPATH Standards of Care, Version 8',
    url: 'https://doi.org/10.1080/26895269.2022.2100644',
  },
];

/**
 * Gives a new array in the order of the list, so sorting the result leaves the list as it is.
 */
export const resourcesInRegion = (region: ResourceRegion) =>
  SUPPORT_RESOURCES.filter((resource) => resource.region === region);

export const resourceDomain = (url: string) => new URL(url).hostname.replace(/^www\./, '');

/**
 * Removes white space and nothing else: "22 628 52 22" becomes tel:226285222, while "(877)
 * 565-8860" keeps its brackets and hyphen as tel:(877)565-8860.
 */
export const phoneHref = (phone: string) => `tel:${phone.replaceAll(/\s/g, '')}`;
