/** Reads PDF files; the renderer on the page tells it what to do. */
import 'pdfjs-dist/legacy/build/pdf.worker.mjs';
