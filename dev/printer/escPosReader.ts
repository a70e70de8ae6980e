// Reads ESC/POS as a printer would. It shares nothing with the ticket builders, or it would prove nothing.

const ESC = 0x1b;
const GS = 0x1d;
const LINE_FEED = 0x0a;

interface Style {
  centred: boolean;
  bold: boolean;
  size: "normal" | "tall" | "double";
}

/** A line of text, or a mark in square brackets for what is not text: "[cut]", "[image 232x232]". */
interface PrintedLine extends Style {
  text: string;
}

export interface PrintedImage {
  bytesPerRow: number;
  height: number;
  data: Uint8Array;
}

/** What comes out between two cuts. */
export interface PrintedTicket {
  lines: PrintedLine[];
  /** The lines' texts, one to a line, as they were sent. */
  text: string;
  images: PrintedImage[];
  /** Control bytes that are no command this printer knows, in hexadecimal. */
  unknownBytes: string[];
}

const PLAIN: Style = { centred: false, bold: false, size: "normal" };

const STYLE_COMMANDS: [bytes: number[], change: Partial<Style>][] = [
  [[ESC, 0x40], PLAIN],
  [[ESC, 0x61, 0], { centred: false }],
  [[ESC, 0x61, 1], { centred: true }],
  [[ESC, 0x45, 0], { bold: false }],
  [[ESC, 0x45, 1], { bold: true }],
  [[GS, 0x21, 0x00], { size: "normal" }],
  [[GS, 0x21, 0x01], { size: "tall" }],
  [[GS, 0x21, 0x11], { size: "double" }],
];

const MARK_COMMANDS: [bytes: number[], mark: string][] = [
  [[ESC, 0x42, 2, 2], "beep"],
  [[ESC, 0x70, 0, 25, 250], "drawer pulse, pin 2"],
  [[ESC, 0x70, 1, 25, 250], "drawer pulse, pin 5"],
  [[GS, 0x56, 0], "cut"],
  [[GS, 0x56, 1], "partial cut"],
];

const IMAGE_COMMAND = [GS, 0x76, 0x30, 0];
const IMAGE_HEADER_LENGTH = 8;

/** What is left on the roll after the last cut, such as a drawer pulse, counts as one more ticket. */
export function readEscPos(bytes: Uint8Array): PrintedTicket[] {
  const roll = new Roll();
  for (let position = 0; position < bytes.length; ) position += obey(roll, bytes.subarray(position));
  roll.tearOff();
  return roll.tickets;
}

/** Carries out whatever the bytes begin with, and tells how many it took. */
function obey(roll: Roll, bytes: Uint8Array): number {
  const beginsWith = (command: number[]) => command.every((byte, index) => bytes[index] === byte);

  const styleCommand = STYLE_COMMANDS.find(([command]) => beginsWith(command));
  if (styleCommand) {
    roll.style = { ...roll.style, ...styleCommand[1] };
    return styleCommand[0].length;
  }
  const markCommand = MARK_COMMANDS.find(([command]) => beginsWith(command));
  if (markCommand) {
    const [command, mark] = markCommand;
    roll.mark(mark);
    if (mark.endsWith("cut")) roll.tearOff();
    return command.length;
  }
  const image = beginsWith(IMAGE_COMMAND) ? readImage(bytes) : null;
  if (image) {
    roll.printImage(image);
    return IMAGE_HEADER_LENGTH + image.data.length;
  }
  roll.printByte(bytes[0] ?? 0);
  return 1;
}

/** Null when the image is cut short. */
function readImage(bytes: Uint8Array): PrintedImage | null {
  if (bytes.length < IMAGE_HEADER_LENGTH) return null;
  const header = new DataView(bytes.buffer, bytes.byteOffset);
  const bytesPerRow = header.getUint16(4, true);
  const height = header.getUint16(6, true);
  const data = bytes.subarray(IMAGE_HEADER_LENGTH, IMAGE_HEADER_LENGTH + bytesPerRow * height);
  return data.length === bytesPerRow * height ? { bytesPerRow, height, data } : null;
}

class Roll {
  readonly tickets: PrintedTicket[] = [];
  style = PLAIN;
  #ticket = blankTicket();
  #openLine = "";

  printByte(byte: number): void {
    if (byte === LINE_FEED) {
      this.#endLine();
    } else if (byte >= 0x20 && byte <= 0x7e) {
      this.#openLine += String.fromCharCode(byte);
    } else {
      const hex = byte.toString(16).padStart(2, "0");
      this.#ticket.unknownBytes.push(hex);
      this.#openLine += `<${hex}>`;
    }
  }

  printImage(image: PrintedImage): void {
    this.#ticket.images.push(image);
    this.mark(`image ${image.bytesPerRow * 8}x${image.height}`);
  }

  mark(name: string): void {
    if (this.#openLine) this.#endLine();
    this.#ticket.lines.push({ ...PLAIN, centred: true, text: `[${name}]` });
  }

  tearOff(): void {
    if (this.#openLine) this.#endLine();
    const { lines } = this.#ticket;
    if (lines.length > 0)
      this.tickets.push({ ...this.#ticket, text: lines.map(({ text }) => text).join("\n") });
    this.#ticket = blankTicket();
  }

  #endLine(): void {
    this.#ticket.lines.push({ ...this.style, text: this.#openLine });
    this.#openLine = "";
  }
}

function blankTicket(): Omit<PrintedTicket, "text"> {
  return { lines: [], images: [], unknownBytes: [] };
}
