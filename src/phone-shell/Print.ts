/** The phone's print service; the page's own dialog does here. */
export const makePrint = () => ({
  async print() {
    window.print();
  },
});
