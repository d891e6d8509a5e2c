/** Pictures and documents for browser tests, made on the spot. */

type Paint = (context: OffscreenCanvasRenderingContext2D) => void;

const paintRed: Paint = (context) => {
  context.fillStyle = 'red';
  context.fillRect(0, 0, context.canvas.width, context.canvas.height);
};

export const drawPicture = async (
  width: number,
  height: number,
  { paint = paintRed, type = 'image/jpeg' }: { paint?: Paint; type?: string } = {},
) => {
  const canvas = new OffscreenCanvas(width, height);
  paint(canvas.getContext('2d')!);
  const file = await canvas.convertToBlob({ type });
  return new Uint8Array(await file.arrayBuffer());
};

const ascii = (text: string) => [...text].map((character) => character.charCodeAt(0));
const uint32 = (value: number) => [24, 16, 8, 0].map((shift) => (value >>> shift) & 0xff);
const field = (tag: number, type: number, count: number, value: readonly number[]) => [
  tag >> 8,
  tag & 0xff,
  0,
  type,
  ...uint32(count),
  ...value,
];

/** As a phone held upright writes it: the pixels lie on their side, and the place is noted. */
export const addCameraData = (jpeg: Uint8Array, note: string) => {
  const text = ascii(`${note}\0`);
  const [firstDirectory, gpsDirectory] = [8, 50];
  const gps = [0, 1, ...field(0x0001, 2, 2, ascii('N\0\0\0')), ...uint32(0)];
  const exif = [
    ...ascii('Exif\0\0MM\0*'),
    ...uint32(firstDirectory),
    ...[0, 3],
    ...field(0x010e, 2, text.length, uint32(gpsDirectory + gps.length)),
    ...field(0x0112, 3, 1, [0, 6, 0, 0]),
    ...field(0x8825, 4, 1, uint32(gpsDirectory)),
    ...uint32(0),
    ...gps,
    ...text,
  ];
  const length = exif.length + 2;
  return new Uint8Array([
    ...[0xff, 0xd8, 0xff, 0xe1, length >> 8, length & 0xff],
    ...exif,
    ...jpeg.subarray(2),
  ]);
};

export const pixelAt = async (jpeg: Uint8Array, x: number, y: number) => {
  const bitmap = await createImageBitmap(new Blob([jpeg as Uint8Array<ArrayBuffer>]));
  const context = new OffscreenCanvas(bitmap.width, bitmap.height).getContext('2d')!;
  context.drawImage(bitmap, 0, 0);
  const [red, green, blue] = context.getImageData(x, y, 1, 1).data;
  return { red, green, blue };
};

const joinPdf = (objects: readonly string[]) => {
  const body = objects.map((object, index) => `${index + 1} 0 obj\n${object}\nendobj\n`).join('');
  return new TextEncoder().encode(`%PDF-1.4\n${body}trailer<</Root 1 0 R>>`);
};

const streamOf = (content: string, entries = '') =>
  `<<${entries}/Length ${content.length}>>stream\n${content}\nendstream`;

/** A4 pages with a word in a font that the file doesn't bring. */
export const writePdf = (pageCount = 1) => {
  const content = 'BT /F1 90 Tf 60 500 Td (Letter) Tj ET';
  const page =
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 3 0 R/Resources<</Font<</F1 4 0 R>>>>>>';
  const pages = Array.from({ length: pageCount }, () => page);
  const kids = pages.map((_, index) => `${index + 5} 0 R`).join(' ');
  return joinPdf([
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Kids[${kids}]/Count ${pageCount}>>`,
    streamOf(content),
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
    ...pages,
  ]);
};

/** A square page, black all over, as a fax machine or a scanner packs it. */
export const writeScan = () =>
  joinPdf([
    '<</Type/Catalog/Pages 2 0 R>>',
    '<</Type/Pages/Kids[3 0 R]/Count 1>>',
    '<</Type/Page/Parent 2 0 R/MediaBox[0 0 8 8]/Contents 4 0 R/Resources<</XObject<</I 5 0 R>>>>>>',
    streamOf('8 0 0 8 0 0 cm /I Do'),
    streamOf(
      'FF001001>',
      '/Subtype/Image/Width 8/Height 8/BitsPerComponent 1/ColorSpace/DeviceGray/Decode[1 0]' +
        '/Filter[/ASCIIHexDecode/CCITTFaxDecode]/DecodeParms[null<</K -1/Columns 8/Rows 8>>]',
    ),
  ]);
