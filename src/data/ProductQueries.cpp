#include <algorithm>

#include "data/Indexes.h"

namespace {

// Limits the number of groups in GetProductListGroupByBuildingGrade, in case a grade in the table is wrong.
constexpr int MaxGrade = 1000;

template <class Condition>
LocalData::Rows<ProductData> Where(const LocalData::Rows<ProductData>& products, Condition&& condition) {
  LocalData::Rows<ProductData> chosen;
  std::ranges::copy_if(products, std::back_inserter(chosen), [&](const ProductData* row) { return condition(*row); });
  return chosen;
}

void AddOnce(LocalData::Rows<ProductData>& products, const ProductData* product) {
  if (std::ranges::find(products, product) == products.end()) products.push_back(product);
}

// Whether this kind of building makes goods, as farms and factories do.
bool MakesGoods(const BuildingData& building) {
  switch (building.MyType()) {
    case BuildingType::Pool:
    case BuildingType::Farm:
    case BuildingType::Production:
    case BuildingType::Factory:
      return true;
    default:
      return false;
  }
}

// Returns the lowest grade of the tribe at which a building can make a product.
int TribeGradeFor(const ProductData& product, const BuildingData& building,
                  const LocalData::Map<BuildingGradeGrowthData>& growth) {
  if (growth.empty()) return product.BuildingGrade;
  const BuildingGradeGrowthData* grade = growth.Find(product.BuildingGrade);
  return grade ? grade->HomeGrade : building.HomeGrade;
}

// Returns the lowest building grade that one of the products needs, but at most 30. Stores the result in `cached`.
int MinGrade(int& cached, const LocalData::Rows<ProductData>& products) {
  if (cached <= 0) {
    cached = 30;
    for (const ProductData* product : products) cached = std::min(cached, product->BuildingGrade);
  }
  return cached;
}

// Groups the goods by the grade of the tribe from which a building can make them. Leaves out coins and wood.
std::map<int, LocalData::Rows<ProductData>> GroupByTribeGrade(LocalData& bank) {
  std::map<int, LocalData::Rows<ProductData>> groups;
  for (const auto& [id, building] : bank.BuildingDB) {
    if (!MakesGoods(building)) continue;
    const LocalData::Map<BuildingGradeGrowthData>& growth = bank.GetBuildingGradeGrowthDataDB(building.GradeGrowthID);
    for (const ProductData* product : bank.GetProductsByType(building.MyProductType())) {
      if (product->ID <= 0 || product->Type == ProductType::Money || product->Type == ProductType::Woods) continue;
      AddOnce(groups[TribeGradeFor(*product, building, growth)], product);
    }
  }
  return groups;
}

// Whether GetTotalProduceTime also counts the time that it takes to make the ingredients.
bool CountsTimeOfIngredients(ProductType type) {
  switch (type) {
    case ProductType::Bread:
    case ProductType::BBQ:
    case ProductType::Soup:
    case ProductType::Tool:
    case ProductType::Stock:
      return true;
    default:
      return false;
  }
}

}  // namespace

const LocalData::Rows<ProductData>& LocalData::GetProductsByType(ProductType ptype) {
  return IndexBy(m_indexes->ProductsByType, ProductDB, &ProductData::Type).FindOrAdd(ptype);
}

// Returns all products that a tribe of the grade `home_grade` can make, except coins and wood.
LocalData::Rows<ProductData> LocalData::GetValidProductsByHomeGrade(int home_grade) {
  auto& groups = m_indexes->ProductsByTribeGrade;
  if (!groups) groups = GroupByTribeGrade(*this);  // leaves out coins and wood
  Rows<ProductData> products;
  for (const auto& [grade, products_of_grade] : *groups) {
    const bool is_available = grade >= 0 && grade <= home_grade;
    if (!is_available) continue;
    for (const ProductData* product : products_of_grade) AddOnce(products, product);
  }
  return products;
}

const LocalData::Rows<ProductData>* LocalData::GetProductListByHomeGrade(int home_grade) {
  auto& index = m_indexes->ProductsByTribeGrade;
  return index ? &(*index)[home_grade] : nullptr;
}

LocalData::Rows<ProductData> LocalData::GetProductListByBuildingGrade(ProductType ptype, bool bequal, int min_bgrade,
                                                                      int max_bgrade) {
  return Where(GetProductsByType(ptype), [&](const ProductData& product) {
    const int grade = product.BuildingGrade;
    return bequal ? grade == max_bgrade : grade >= min_bgrade && grade <= max_bgrade;
  });
}

LocalData::Rows<ProductData> LocalData::GetProductListByBuildingGradeAndPoint(ProductType ptype, int building_grade,
                                                                              bool bequal, int point) {
  return Where(GetProductsByType(ptype), [&](const ProductData& product) {
    const int grade = product.BuildingGrade;
    return product.Point <= point && (bequal ? grade == building_grade : grade <= building_grade);
  });
}

// Returns the products of a type in groups. The index of a group is the grade of the building that its products need.
// In each group, the products that give the most points come first.
std::vector<LocalData::Rows<ProductData>> LocalData::GetProductListGroupByBuildingGrade(ProductType ptype) {
  std::vector<Rows<ProductData>> groups;
  for (const ProductData* product : GetProductsByType(ptype)) {
    const auto grade = static_cast<std::size_t>(std::clamp(product->BuildingGrade, 0, MaxGrade));
    if (grade >= groups.size()) groups.resize(grade + 1);
    groups[grade].push_back(product);
  }
  for (Rows<ProductData>& group : groups) std::ranges::stable_sort(group, CompareProductDataByPoint);
  return groups;
}

const LocalData::Rows<ProductData>& LocalData::GetDefaultProductList(ProductType ptype) {
  if (const auto* cached = m_indexes->DefaultProducts.Find(ptype)) return *cached;
  return *m_indexes->DefaultProducts.Add(
      ptype, Where(GetProductsByType(ptype), [](const ProductData& product) { return product.DefaultProduct; }));
}

int LocalData::GetMinHomeGradeByProductType(ProductType ptype) {
  const Rows<ProductData>& products = GetProductsByType(ptype);
  if (products.empty()) return 100;
  return (*std::ranges::min_element(products, {}, &ProductData::BuildingGrade))->BuildingGrade;
}

int LocalData::MinHomeGradeOfHammer() {
  return MinGrade(m_indexes->MinHammerGrade, GetProductsByType(ProductType::Hammer));
}
int LocalData::MinHomeGradeOfFloat() {
  return MinGrade(m_indexes->MinFloatGrade, GetProductsByType(ProductType::Float));
}

// Returns the time that it takes to make a product. For some types of products, this includes the time to make the
// ingredients.
float LocalData::GetTotalProduceTime(int product_id) {
  const ProductData* product = GetProductData(product_id);
  if (!product) return 0;
  float time = product->ProduceTime;
  if (!CountsTimeOfIngredients(product->MyType())) return time;
  for (const ProductStack& part : product->StorageInstList()) {
    const ProductData* ingredient = GetProductData(part.ProtoID);
    if (ingredient) time += ingredient->TotalProduceTime() * static_cast<float>(part.Count);
  }
  return time;
}

int LocalData::GetRecycleFishMoney(int fish_id) {
  const ProductData* fish = fish_id > 0 ? GetProductData(fish_id) : nullptr;
  return fish ? fish->Money / 5 : 0;
}

bool LocalData::CompareProductDataByPoint(const ProductData* pdata0, const ProductData* pdata1) {
  return pdata0->Point > pdata1->Point;
}
